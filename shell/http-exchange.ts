import http, { type IncomingMessage, type OutgoingHttpHeaders, type RequestOptions } from 'node:http'
import https from 'node:https'
import type { Socket } from 'node:net'
import { PassThrough, pipeline, Readable, type Duplex } from 'node:stream'
import { connect } from 'node:tls'
import { createBrotliDecompress, createGunzip, createInflate } from 'node:zlib'
import { logins } from './http-login'
import { portOf, proxyFor } from './proxy-rules'
import { connectThroughSocks } from './socks'

export interface Call {
  url: URL
  method: string
  headers: OutgoingHttpHeaders
  body: Buffer
  signal: AbortSignal
}

export interface Answer {
  /** Texts in its headers hold one character for each byte. */
  message: IncomingMessage
  /** The message's body, decompressed. */
  body: Readable
}

/** Sends a request, through a proxy if the session's settings ask for one. */
export async function exchange(call: Call): Promise<Answer> {
  const { url, headers } = call
  const authorization = logins.get(url.origin)
  const way = { headers: { host: url.host, ...(authorization && { authorization }), ...headers } }
  const proxy = proxyFor(url)
  if (!proxy) return send(call, way)
  if (/^socks5?:$/.test(proxy.protocol))
    return sendThrough(await connectThroughSocks(proxy, url.hostname, portOf(url)), call, way)

  const login = logins.get(proxy.origin)
  const toProxy = { protocol: proxy.protocol, hostname: proxy.hostname, port: portOf(proxy) }
  const proxyHeaders = { host: url.host, ...(login && { 'proxy-authorization': login }) }
  if (url.protocol === 'http:')
    return send(call, { ...toProxy, path: url.href, headers: { ...way.headers, ...proxyHeaders } })

  const path = `${url.hostname}:${portOf(url)}`
  const connecting = { ...toProxy, method: 'CONNECT', path, headers: proxyHeaders, signal: call.signal }
  const { message, socket } = await openTunnel(connecting)
  if (message.statusCode === 200) return sendThrough(socket, call, way)
  socket.destroy()
  const refusal = new Error('net::ERR_TUNNEL_CONNECTION_FAILED')
  if (message.statusCode !== 407) throw refusal
  // The proxy's text isn't the website's: the application learns the status, but can't read the body.
  const body = new Readable({ read: () => body.destroy(refusal) })
  return { message, body }
}

function sendThrough(socket: Socket, call: Call, way: RequestOptions): Promise<Answer> {
  const { protocol, hostname } = call.url
  const createConnection = () => (protocol === 'https:' ? connect({ socket, servername: hostname }) : socket)
  return send(call, { ...way, createConnection })
}

const clientOf = (protocol: string) => (protocol === 'https:' ? https : http)

function send(call: Call, way: RequestOptions): Promise<Answer> {
  const { url, method, signal } = call
  return new Promise((resolve, reject) => {
    let answered = false
    const request = clientOf(way.protocol ?? url.protocol)
      .request(url, { method, signal, ...way })
      .on('response', message => {
        answered = true
        resolve({ message, body: bodyOf(message, method) })
      })
      .on('error', (error: NodeJS.ErrnoException) => {
        // A connection kept from an earlier request may be closed by the server at the same moment.
        if (!answered && request.reusedSocket && error.code === 'ECONNRESET') resolve(exchange(call))
        else reject(error)
      })
      .end(call.body)
  })
}

function openTunnel(options: RequestOptions): Promise<{ message: IncomingMessage; socket: Socket }> {
  return new Promise((resolve, reject) => {
    clientOf(options.protocol ?? 'http:')
      .request(options)
      .on('connect', (message, socket) => resolve({ message, socket }))
      .on('error', reject)
      .end()
  })
}

const decoders: Record<string, () => Duplex> = {
  gzip: createGunzip,
  deflate: createInflate,
  br: createBrotliDecompress,
}

function bodyOf(message: IncomingMessage, method: string): Readable {
  const { 'content-encoding': encoding = '', 'content-length': length } = message.headers
  const cutShort = length === undefined ? 'INCOMPLETE_CHUNKED_ENCODING' : 'CONTENT_LENGTH_MISMATCH'
  const body = new PassThrough({
    destroy: (error: NodeJS.ErrnoException | null, done) =>
      done(error?.code === 'ECONNRESET' ? new Error(`net::ERR_${cutShort}`, { cause: error }) : error),
  })
  const isEmpty = method === 'HEAD' || [204, 304].includes(message.statusCode ?? 0)
  const decoder = isEmpty ? undefined : decoders[encoding]?.()
  pipeline(decoder ? [message, decoder, body] : [message, body], () => undefined)
  return body
}
