/*
 * Starts the gateway and passes the requests of WebSocket clients to the methods of the
 * capabilities. `runGateway` checks the moods and the configuration, lets the capabilities begin,
 * and leaves the rest to `serve`. That one listens, follows the configuration until a change needs
 * a new start, closes and listens again. The `gateway` object outlives these rounds, and each
 * `listen` gives it an `emit` that reaches its own clients. A connection must pass `connect`
 * first; what it was granted is then looked up by its socket for every request.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { WebSocketServer, type WebSocket } from 'ws'
import { errorText } from '#contract/error-text'
import { parseJson } from '../routes'
import { capabilities } from './capabilities'
import { isObject, text, type Capability, type Gateway, type JsonObject } from './capability'
import { GATEWAY_PROCESS, loadConfig } from './configuration'
import { followConfig } from './configuration-changes'
import { undoAccident } from './configuration-copies'
import { habits } from './habits'
import { admit, protocol, type Admission } from './handshake'
import { readMoods, type Moods } from './moods'
import { writeRecord } from './runtime-folder'

type Methods = NonNullable<Capability['methods']>

const TICK_MS = 30_000
/** The exit code of a gateway whose configuration, or another file of the user's, has to be mended first. */
const BROKEN_CONFIG = 78
/** The answer to those who come before the start is complete. */
const STILL_STARTING = {
  code: 'UNAVAILABLE',
  message: 'gateway starting; retry shortly',
  retryable: true,
  retryAfterMs: 500,
}
const ADMIN = 'operator.admin'

/** Runs until a signal ends the gateway. Returns the exit code. */
export async function runGateway(args: string[]): Promise<number> {
  // Parsing is strict by default: an unknown option or a stray word throws, and the returned
  // promise rejects.
  const { values } = parseArgs({
    args,
    options: {
      port: { type: 'string', default: '18789' },
      token: { type: 'string' },
      'allow-unconfigured': { type: 'boolean' },
    },
  })
  const moods = readMoods()
  for (const line of moods.lines) console.error(line)
  // Compared with undefined because 0 is an exit code, too.
  if (moods.exitCode !== undefined) return moods.exitCode
  // Has to come before `loadConfig`, which then reads the file that was put back.
  if (!habits.areEarlier) undoAccident()
  const config = loadConfig()
  if (!config) return habits.areEarlier ? 1 : BROKEN_CONFIG
  // `doctor` looks up this id to see whether a gateway is running. It is written only once the
  // configuration has passed.
  writeRecord(GATEWAY_PROCESS, process.pid)

  await delay(moods.startMs)
  // Until `listen` puts in the real `emit`, events go nowhere, so capabilities may already emit
  // while they begin.
  const gateway: Gateway = { config, emit: () => undefined }
  for (const { begin } of capabilities) begin?.(gateway)
  // At this signal the real one's process opens a debugger to every user of the computer.
  process.on('SIGUSR1', () => process.exit(1))
  // Only SIGTERM resolves this promise. When `serve` returns after a failed new start, it stays
  // pending.
  return new Promise((resolve, reject) => {
    process.on('SIGTERM', () => setTimeout(() => resolve(0), moods.endMs))
    // The command line comes before the configuration, and that before the environment. The result
    // holds for all rounds of `serve`.
    const token = values.token ?? (tokenIn(config) || text(process.env['OPENCLAW_GATEWAY_TOKEN']))
    serve(Number(values.port), token, gateway, moods).catch(reject)
  })
}

const tokenIn = ({ gateway }: JsonObject): string =>
  isObject(gateway) && isObject(gateway.auth) ? text(gateway.auth.token) : ''

/** What can't be taken up otherwise is taken up by a new start, within the same process. */
async function serve(port: number, token: string, gateway: Gateway, moods: Moods): Promise<void> {
  for (;;) {
    const close = await listen(port, token, gateway, moods)
    await followConfig(gateway)
    // The port must be free again before the next round listens on it.
    await close()
    // Read afresh, so this can be set while the gateway is running.
    const { restartFailure } = readMoods()
    if (restartFailure)
      return console.error(
        `startup failed: ${restartFailure}. Process will stay alive; fix the issue and restart.`,
      )
  }
}

/** Returns the function that closes all connections. */
async function listen(
  port: number,
  token: string,
  gateway: Gateway,
  moods: Moods,
): Promise<() => Promise<unknown>> {
  const admitted = new Map<WebSocket, Admission>()
  let refusals = habits.areEarlier ? 0 : moods.refusals
  gateway.emit = (event, payload) => {
    const frame = JSON.stringify({ type: 'event', event, payload })
    // Clients that haven't passed `connect` aren't in the map and hear nothing. Events whose names
    // begin with `session` go only to those who subscribed.
    for (const [client, { hearsSessions }] of admitted)
      if (hearsSessions || !event.startsWith('session')) client.send(frame)
  }
  // If two capabilities have a method of the same name, the later one wins.
  const methods = Object.assign({}, ...capabilities.map(capability => capability.methods)) as Methods
  const call = (method: string, params: unknown, admission: Admission) => {
    // Without `hasOwn`, inherited names such as `toString` would pass for methods.
    const known = Object.hasOwn(methods, method) && methods[method]
    if (!known) throw new Error(`unknown method: ${method}`)
    if (!admission.scopes.includes(ADMIN)) throw new Error(`missing scope: ${ADMIN}`)
    // Kept with the connection, so a client has to subscribe again after it reconnects.
    if (method === 'sessions.subscribe') admission.hearsSessions = true
    return known(isObject(params) ? params : {}, gateway)
  }

  const server = createServer(answerHttp)
  const sockets = new WebSocketServer({ server, path: '/ws' }).on('connection', socket => {
    // New for each connection. The client must sign it, so a signature made for one connection
    // doesn't fit another.
    const nonce = crypto.randomUUID()
    const say = (frame: object) => socket.send(JSON.stringify(frame))
    // An `error` event without a listener would throw and could end the process.
    socket.on('error', () => undefined).on('close', () => admitted.delete(socket))
    socket.on('message', async data => {
      const { id, method, params } = parseJson(data as Buffer)
      const admission = admitted.get(socket)
      // Requests are left without any reply, though `connect` is still answered, as there is no
      // admission yet at that point.
      if (admission && !moods.answers) return
      try {
        if (admission)
          return say({ type: 'res', id, ok: true, payload: await call(text(method), params, admission) })
        if (method !== 'connect') throw new Error('invalid handshake: first request must be connect')
        // Counts `connect` requests across all clients: with 2 refusals, the first two are turned
        // away and the third goes on.
        if (refusals-- > 0) {
          say({ type: 'res', id, ok: false, error: STILL_STARTING })
          return socket.close(1013, 'gateway starting')
        }
        if (moods.refusal) throw new Error(moods.refusal)
        admitted.set(socket, admit(isObject(params) ? params : {}, nonce, token, gateway))
        say({ type: 'res', id, ok: true, payload: { type: 'hello-ok', protocol: protocol() } })
        if (moods.closesAfterMs) setTimeout(() => socket.close(), moods.closesAfterMs)
      } catch (error) {
        say({ type: 'res', id, ok: false, error: { code: 'INVALID_REQUEST', message: errorText(error) } })
        // A failed request leaves an admitted client connected; a failed handshake closes the
        // socket.
        if (!admission) socket.close(1008, errorText(error))
      }
    })
    if (moods.challenges) say({ type: 'event', event: 'connect.challenge', payload: { nonce } })
  })
  // Looks up `gateway.emit` at each tick.
  const ticks = setInterval(() => gateway.emit('tick', { ts: Date.now() }), TICK_MS)

  await once(server.listen(port, '127.0.0.1'), 'listening')
  console.log(`[gateway] listening on ws://127.0.0.1:${port} (PID ${process.pid})`)
  return () => {
    clearInterval(ticks)
    // The server's `close` event comes only when all connections have ended, so the clients are
    // closed first.
    for (const client of sockets.clients) client.close(1012, 'service restart')
    return once(server.close(), 'close')
  }
}

/** Browsers get a page. Requests are answered over WebSockets alone. */
function answerHttp({ url }: IncomingMessage, response: ServerResponse): void {
  // The base serves only to parse a bare path. A query is ignored: `/?a=1` still gets the page.
  if (new URL(url ?? '/', 'http://gateway').pathname !== '/')
    return void response.writeHead(404).end('Not Found')
  response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
  response.end('<!doctype html><title>Gateway</title><h1>The gateway is running</h1>')
}
