/*
 * Serves the cloud's HTTP interface from memory and lets its user order faults. `answer` takes
 * each request through the same stages: control paths, the offline check, the record of requests,
 * an ordered fault, and then a gateway operation, a content route or the meeting service. One
 * `state` and one `control` object are made at each start and shared with the sockets and the
 * saving. A reset therefore replaces their contents and not the objects.
 */
import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { capabilities, freshState, type CloudState } from './capabilities'
import { MEETING_SERVICE, NOT_SIGNED_IN, refused, Refusal, type Call } from './capability'
import {
  controls,
  cutConnections,
  freshControl,
  lossOf,
  takeFault,
  waitFor,
  type Control,
  type Fault,
} from './control'
import { startLocalServer } from '../local-server'
import { findRoute, parseJson } from '../routes'
import { keepState } from './saved-state'
import { acceptSockets } from './sockets'

export const CLOUD_PORT = 13220
/** How long a recording or stream is sent before it breaks off, when its answer shall be lost. */
const HALF_AN_ANSWER_MS = 100
/**
 * The gateway's operations all come to this one path; the body's `url` says which one is meant.
 */
const GATEWAY_PATH = '/appserver/gateway/app/v1'

export interface Cloud {
  url: string
  /** The present state; `POST /control/reset` replaces what is in it. */
  state: CloudState
  control: Control
  close(): Promise<void>
}

interface CloudOptions {
  port?: number
  /** Where the cloud keeps its state; without a file only in memory. */
  file?: string
}

/** The maker's cloud, as far as this application uses it, on this machine. */
export async function startCloud({ port = CLOUD_PORT, file }: CloudOptions = {}): Promise<Cloud> {
  const state = freshState()
  const control = freshControl()
  const { server, url, close } = await startLocalServer(port, (request, response) =>
    answer(request, response, state, control),
  )
  // Reads the saved state synchronously, so it is in place before the caller gets the cloud.
  const saveLast = file ? keepState(state, control, file) : undefined
  // A socket's request has no parsed body, so its call is made from the address and the headers
  // alone.
  acceptSockets(server, control, request => callOf(request, state))
  return {
    url,
    state,
    control,
    // Connections are cut before the last save, and the state is written before the server closes.
    // Open connections could otherwise hold up the closing.
    close() {
      cutConnections(control)
      saveLast?.()
      return close()
    },
  }
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  state: CloudState,
  control: Control,
): Promise<void> {
  // Headers set here are merged into each later `writeHead`, so error answers carry them too. A
  // preflight ends right after, before it could be recorded or use up a fault.
  allowEveryOrigin(request, response)
  if (request.method === 'OPTIONS') return void response.writeHead(204).end()

  // A request's `url` is usually just a path, and `URL` needs a base to parse it.
  const url = new URL(request.url ?? '/', `http://${request.headers.host ?? '127.0.0.1'}`)
  const body = await buffer(request)
  const params = parseJson(body)
  // Comes before the offline check, or nobody could switch the network on again. Control requests
  // aren't recorded either, so they don't use up a fault.
  if (url.pathname.startsWith('/control/')) return steer(request, response, url, params, state, control)
  if (!control.online) return void request.socket.destroy()
  // Holds the responses that are still open. "close" also comes when a connection breaks, so a
  // broken one doesn't stay in the set.
  control.answers.add(response)
  response.once('close', () => control.answers.delete(response))

  const operation = url.pathname === GATEWAY_PATH ? operationOf(params.url) : undefined
  // For example "userservice/user/info" or "GET /halvik-fennaro/api/sessions/7". Faults are
  // matched against this name, and `keepState` counts the recorded ones to see whether to save.
  const name = operation ?? `${request.method} ${url.pathname}`
  control.requests.push(name)
  // Where both set a field, the fault ordered for this request wins over the general loss.
  const fault = { ...lossOf(control), ...takeFault(control, name) }
  await waitFor(fault, response)
  if (fault.cut) return void request.socket.destroy()
  // The handler doesn't run, so the state stays as it was. A body without a status goes out with
  // 200.
  if (fault.httpStatus || fault.body !== undefined) {
    response.writeHead(fault.httpStatus ?? 200, { 'Content-Type': 'application/json' })
    return void response.end(fault.body)
  }

  const call = callOf(request, state, params, fault, body)
  if (operation !== undefined) {
    // The gateway's body is { url, params }; the handler gets the inner object.
    call.params = (params.params ?? {}) as Record<string, unknown>
    // Runs the operation a first time and drops its result, as if the request had arrived twice.
    // The state takes both effects.
    if (fault.sentTwice) await callOperation(operation, call, fault)
    return sendJson(response, await callOperation(operation, call, fault), fault)
  }
  const content = findRoute(
    capabilities.map(capability => capability.content),
    name,
  )
  // A fault with a code passes over the content handlers, so that the meeting service below can
  // put the code into its own envelope.
  if (content && !fault.code) {
    // The handler writes to the response itself, so the timer starts before it and breaks off
    // whatever is still being sent.
    if (fault.answerLost) setTimeout(() => response.destroy(), HALF_AN_ANSWER_MS)
    try {
      // `await` is needed here: without it, a rejected handler would get past the catch.
      return await content.handler({ ...call, path: content.path }, response)
    } catch (error) {
      return sendJson(response, refused(error))
    }
  }
  // The method stays in the name: "GET", the service's path and "/sessions/7" become "GET
  // sessions/7".
  if (url.pathname.startsWith(`${MEETING_SERVICE}/`))
    return sendJson(
      response,
      await callMeetingService(name.replace(`${MEETING_SERVICE}/`, ''), call, fault),
      fault,
    )
  response.writeHead(404, { 'Content-Type': 'text/html' }).end('<h1>Not found</h1>')
}

function callOf(
  { url: address = '/', headers }: IncomingMessage,
  state: CloudState,
  params: Record<string, unknown> = {},
  fault: Fault = {},
  body: Buffer<ArrayBuffer> = Buffer.alloc(0),
): Call {
  const url = new URL(address, `http://${headers.host ?? '127.0.0.1'}`)
  // The first one present counts. The address is the last resort, for clients such as a browser's
  // WebSocket or audio element, which can't set headers. The token leads to an e-mail address, and
  // that to the account.
  const token = headers['access-token'] ?? headers.access_token ?? url.searchParams.get('access_token')
  const account = state.accounts.accounts.get(state.accounts.sessions.get(String(token)) ?? '')
  return {
    state,
    headers,
    account,
    path: {},
    query: url.searchParams,
    params,
    body,
    fault,
    origin: url.origin,
  }
}

function allowEveryOrigin({ headers }: IncomingMessage, response: ServerResponse): void {
  // The caller's own origin and requested headers are echoed, and "*" stands in when the request
  // names none.
  response.setHeader('Access-Control-Allow-Origin', headers.origin ?? '*')
  response.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, DELETE, OPTIONS')
  response.setHeader('Access-Control-Allow-Headers', headers['access-control-request-headers'] ?? '*')
  response.setHeader('Access-Control-Expose-Headers', '*')
}

function sendJson(response: ServerResponse, value: unknown, { answerLost }: Fault = {}): void {
  // By now the handler has run: the change is made, and only the news of it is lost.
  if (answerLost) return void response.destroy()
  response.writeHead(200, { 'Content-Type': 'application/json; charset=utf-8' })
  response.end(JSON.stringify(value))
}

function steer(
  request: IncomingMessage,
  response: ServerResponse,
  url: URL,
  body: Record<string, unknown>,
  state: CloudState,
  control: Control,
): void {
  const name = `${request.method} ${url.pathname.replace('/control/', '')}`
  if (name === 'POST reset') {
    // Must come first, while `control` still knows the open connections.
    cutConnections(control)
    // `Object.assign` removes no field, so a field is reset only if the fresh object names it.
    Object.assign(state, freshState())
    Object.assign(control, freshControl())
    return sendJson(response, {})
  }
  const handler = controls[name]
  if (!handler) return void response.writeHead(404).end()
  sendJson(response, handler(control, state, body))
}

/** "userservice/user/info" of "vaskos://halvik-userservice/api/user/info". */
const operationOf = (address: unknown) =>
  typeof address === 'string' ? address.replace('vaskos://halvik-', '').replace('/api/', '/') : ''

async function callOperation(name: string, call: Call, fault: Fault): Promise<unknown> {
  // The first capability that offers the operation gets it, so a name should belong to one only.
  const handler = capabilities.map(({ operations }) => operations?.[name]).find(Boolean)
  const envelope = (status: number, message: string, payload: unknown) => ({
    status,
    message,
    data: { resources: payload === null ? [] : [{ payload }] },
  })
  // Looks like a refusal by the operation itself: the envelope says 0 and the payload has the
  // status. The handler isn't called.
  if (fault.payloadStatus) return envelope(0, '', { status: fault.payloadStatus, msg: fault.message ?? '' })
  if (!handler) return envelope(600, `No operation ${name}`, null)
  try {
    return envelope(0, '', await handler(call))
  } catch (error) {
    // Only a `Refusal` is an answer; other errors go on to the caller.
    if (!(error instanceof Refusal)) throw error
    // A missing sign-in is told by the envelope, with no resources; other refusals are told by the
    // payload, under an envelope with 0.
    return error.code === NOT_SIGNED_IN
      ? envelope(error.code, error.message, null)
      : envelope(0, '', { status: error.code, msg: error.message })
  }
}

async function callMeetingService(name: string, call: Call, fault: Fault): Promise<unknown> {
  // Comes before the route is looked up, so an ordered code is returned even for an unknown name.
  if (fault.code) return { code: fault.code, message: fault.message ?? '', data: null }
  const route = findRoute(
    capabilities.map(capability => capability.meetingService),
    name,
  )
  if (!route) return { code: 1001, message: `No operation ${name}`, data: null }
  try {
    return { code: 0, data: await route.handler({ ...call, path: route.path }) }
  } catch (error) {
    return refused(error)
  }
}
