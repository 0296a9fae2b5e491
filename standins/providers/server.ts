import type { IncomingMessage, ServerResponse } from 'node:http'
import { pipeline, Readable } from 'node:stream'
import { buffer } from 'node:stream/consumers'
import { takeFault, waitFor, type Fault } from '../cloud/control'
import { startLocalServer } from '../local-server'
import { findRoute, parseJson } from '../routes'
import { capabilities, freshState, type ProvidersState } from './capabilities'
import { Answer, Refusal } from './capability'

export const PROVIDERS_PORT = 13230

export interface Providers {
  url: string
  state: ProvidersState
  /** Faults for the next requests. */
  faults: Fault[]
  /** The method and path of every request so far, the oldest first. */
  requests: string[]
  close(): Promise<void>
}

/** The outside services that the user connects: model providers, and what else the list of capabilities names. */
export async function startProviders({ port = PROVIDERS_PORT } = {}): Promise<Providers> {
  const state = freshState()
  const control = { faults: [] as Fault[], requests: [] as string[] }
  const { url, close } = await startLocalServer(port, (request, response) =>
    answer(request, response, state, control),
  )
  return { url, state, ...control, close }
}

async function answer(
  request: IncomingMessage,
  response: ServerResponse,
  state: ProvidersState,
  control: Pick<Providers, 'faults' | 'requests'>,
): Promise<void> {
  const { pathname, searchParams: query } = new URL(request.url ?? '/', 'http://providers')
  const content = await buffer(request)
  const isForm = request.headers['content-type']?.startsWith('application/x-www-form-urlencoded')
  const body = isForm ? Object.fromEntries(new URLSearchParams(content.toString())) : parseJson(content)
  const name = `${request.method} ${pathname}`
  control.requests.push(name)

  const fault = takeFault(control, name)
  const { cut, httpStatus, body: text } = fault
  await waitFor(fault, response)
  if (cut) return void response.destroy()
  if (httpStatus || text !== undefined) {
    return void response.writeHead(httpStatus ?? 200, { 'Content-Type': 'application/json' }).end(text)
  }

  const route = findRoute(
    capabilities.map(({ routes }) => routes),
    name,
  )
  const send = (status: number, value: unknown) =>
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(value))
  if (!route) return void send(404, { error: { message: 'Not found' } })
  const origin = `http://${request.headers.host}`
  try {
    const { headers } = request
    const reply = await route.handler({ state, headers, path: route.path, query, body, origin })
    if (!(reply instanceof Answer)) return void send(200, reply)
    response.writeHead(reply.status, reply.headers)
    if (reply.body instanceof Readable) pipeline(reply.body, response, () => undefined) // who asked may hang up
    else response.end(reply.body)
  } catch (error) {
    if (!(error instanceof Refusal)) throw error
    send(error.status, error.body)
  }
}
