import type { Input } from 'electron'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Readable } from 'node:stream'
import { json } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { WebSocketServer, type WebSocket } from 'ws'
import { errorText } from '#contract/error-text'
import { app } from './app'
import { answerPageRequest, isPageHost } from './protocol'

/** The window's side of a page: the server passes the page's connection, keys and native calls on to it. */
interface PageDoor {
  connected(socket: WebSocket): void
  /** Returns true when the page must not get the key stroke. */
  swallowsKey(stroke: Input): boolean
  callNative(name: string, args: unknown[]): Promise<unknown>
}

/** One door for each window, found by the secret that only its page knows. */
export const doors = new Map<string, PageDoor>()

/** Serves the application's pages on the loopback address, to this shell's own Chromium only. */
export async function startPageServer(): Promise<number> {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1024 ** 3 })
  const server = createServer((request, response) => {
    answer(request, response).catch((error: unknown) => {
      console.error('A page request failed:', error)
      response.destroy()
    })
  })
  server.on('upgrade', (request, socket, head) => {
    const door = comesFromOurPage(request) ? doorOf(request) : undefined
    if (!door) return void socket.destroy()
    sockets.handleUpgrade(request, socket, head, connection => door.connected(connection))
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(0, '127.0.0.1', resolve)
  })
  return (server.address() as AddressInfo).port
}

/** A foreign page open on this computer can call the port, but neither under our host name nor with our origin. */
function comesFromOurPage({ headers }: IncomingMessage): boolean {
  return (
    isPageHost(headers.host) && (headers.origin === undefined || headers.origin === `http://${headers.host}`)
  )
}

const addressOf = (request: IncomingMessage) => new URL(request.url ?? '/', 'http://page')
const doorOf = (request: IncomingMessage) => doors.get(addressOf(request).searchParams.get('secret') ?? '')

async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (!comesFromOurPage(request)) return void response.writeHead(403).end()
  const { pathname } = addressOf(request)
  if (pathname === '/__shell/blank')
    return void response
      .writeHead(200, { 'content-type': 'text/html' })
      .end(`<title>${app.getName()}</title>`)
  if (pathname === '/__shell/key') {
    const stroke = (await json(request)) as Input
    return void response.end(doorOf(request)?.swallowsKey(stroke) ? 'swallow' : '')
  }
  if (pathname === '/__shell/native') {
    const { name, args } = (await json(request)) as { name: string; args: unknown[] }
    const answer = await doorOf(request)
      ?.callNative(name, args)
      .then(
        result => ({ result }),
        (error: unknown) => ({ error: errorText(error) }),
      )
    return void response.end(JSON.stringify(answer))
  }
  const page = await answerPageRequest(
    request.headers.host ?? '',
    request.url ?? '/',
    request.method ?? 'GET',
  )
  response.writeHead(page.status, Object.fromEntries(page.headers))
  if (!page.body) return void response.end()
  await pipeline(Readable.fromWeb(page.body as never), response).catch(() => undefined) // the page was left meanwhile
}
