import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { setTimeout as delay } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { WebSocketServer, type WebSocket } from 'ws'
import { errorText } from '#contract/error-text'
import { parseJson } from '../routes'
import { capabilities } from './capabilities'
import { isObject, text, type Capability, type Gateway, type JsonObject } from './capability'
import { loadConfig } from './configuration'
import { admit, type Admission } from './handshake'
import { readMoods, type Moods } from './moods'

const TICK_MS = 30_000
const ADMIN = 'operator.admin'
const isForAdmins = (method: string) => method.startsWith('device.')

/** Runs until a client or a signal ends the gateway. Returns the exit code. */
export async function runGateway(args: string[]): Promise<number> {
  const { values } = parseArgs({
    args,
    options: {
      port: { type: 'string', default: '18789' },
      token: { type: 'string', default: process.env['OPENCLAW_GATEWAY_TOKEN'] ?? '' },
      'allow-unconfigured': { type: 'boolean' },
    },
  })
  const moods = readMoods()
  for (const line of moods.lines) console.error(line)
  if (moods.exitCode !== undefined) return moods.exitCode
  const config = loadConfig()
  if (!config) return 1

  await delay(moods.startMs)
  return new Promise((resolve, reject) => {
    const end = () => resolve(0)
    process.on('SIGTERM', () => moods.ignoresSigterm || end())
    listen(Number(values.port), values.token, config, moods, end).catch(reject)
  })
}

async function listen(
  port: number,
  token: string,
  config: JsonObject,
  moods: Moods,
  end: () => void,
): Promise<void> {
  const admitted = new Map<WebSocket, Admission>()
  const gateway: Gateway = {
    config,
    emit(event, payload) {
      const frame = JSON.stringify({ type: 'event', event, payload })
      for (const client of admitted.keys()) client.send(frame)
    },
  }
  const methods: NonNullable<Capability['methods']> = {
    shutdown: () => void setImmediate(end),
    ...Object.assign({}, ...capabilities.map(capability => capability.methods)),
  }
  const call = (method: string, params: unknown, { scopes }: Admission) => {
    const known = Object.hasOwn(methods, method) && methods[method]
    if (!known) throw new Error(`unknown method: ${method}`)
    if (isForAdmins(method) && !scopes.includes(ADMIN)) throw new Error(`missing scope: ${ADMIN}`)
    return known(isObject(params) ? params : {}, gateway)
  }

  const server = createServer((request, response) => void answerHttp(request, response, token, call))
  new WebSocketServer({ server, path: '/ws' }).on('connection', socket => {
    const nonce = crypto.randomUUID()
    const say = (frame: object) => socket.send(JSON.stringify(frame))
    socket.on('error', () => undefined).on('close', () => admitted.delete(socket))
    socket.on('message', async data => {
      const { id, method, params } = parseJson(data as Buffer)
      const admission = admitted.get(socket)
      if (admission && !moods.answers) return
      try {
        if (admission)
          return say({ type: 'res', id, ok: true, payload: await call(text(method), params, admission) })
        if (method !== 'connect') throw new Error('invalid handshake: first request must be connect')
        if (moods.refusal) throw new Error(moods.refusal)
        admitted.set(socket, admit(isObject(params) ? params : {}, nonce, token, gateway))
        say({ type: 'res', id, ok: true, payload: { type: 'hello-ok', protocol: 3 } })
        if (moods.closesAfterMs) setTimeout(() => socket.close(), moods.closesAfterMs)
      } catch (error) {
        say({ type: 'res', id, ok: false, error: { code: 'INVALID_REQUEST', message: errorText(error) } })
        if (!admission) socket.close(1008, errorText(error))
      }
    })
    if (moods.challenges) say({ type: 'event', event: 'connect.challenge', payload: { nonce } })
  })

  process.on('SIGUSR1', () => reload(gateway))
  setInterval(() => gateway.emit('tick', { ts: Date.now() }), TICK_MS)
  for (const { begin } of capabilities) begin?.(gateway)
  await once(server.listen(port, '127.0.0.1'), 'listening')
  console.log(`[gateway] listening on ws://127.0.0.1:${port} (PID ${process.pid})`)
}

/** The gateway keeps its present configuration when the new one has faults. */
function reload(gateway: Gateway): void {
  const config = loadConfig()
  if (!config) return
  gateway.config = config
  for (const { takeUpConfig } of capabilities) takeUpConfig?.(gateway)
  console.log('[reload] config applied')
}

/** Answers browsers with a page, and single requests from clients without a WebSocket. */
async function answerHttp(
  request: IncomingMessage,
  response: ServerResponse,
  token: string,
  call: (method: string, params: unknown, admission: Admission) => unknown,
): Promise<void> {
  const operation = `${request.method} ${new URL(request.url ?? '/', 'http://gateway').pathname}`
  if (operation === 'GET /') {
    response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
    return void response.end('<!doctype html><title>Gateway</title><h1>The gateway is running</h1>')
  }
  const reply = (status: number, frame: object) => {
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(frame))
  }
  if (operation !== 'POST /rpc') return reply(404, { ok: false, error: 'not found' })
  if (token && request.headers.authorization !== `Bearer ${token}`)
    return reply(401, { ok: false, error: 'unauthorized' })
  const { id, method, params } = parseJson(await buffer(request))
  try {
    reply(200, { type: 'res', id, ok: true, payload: await call(text(method), params, { scopes: [ADMIN] }) })
  } catch (error) {
    reply(200, { type: 'res', id, ok: false, error: { message: errorText(error) } })
  }
}
