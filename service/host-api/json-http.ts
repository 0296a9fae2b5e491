import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'

const JSON_TYPE = 'application/json; charset=utf-8'

/** The request's body as JSON; an empty one counts as an empty object. */
export async function parseJsonBody(request: IncomingMessage): Promise<unknown> {
  const text = (await buffer(request)).toString('utf8').trim()
  return text === '' ? {} : JSON.parse(text)
}

export function setCorsHeaders(response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Allow-Methods', 'GET,POST,PUT,DELETE,OPTIONS')
  response.setHeader('Access-Control-Allow-Headers', 'Content-Type')
}

export function sendJson(response: ServerResponse, status: number, payload: unknown): void {
  setCorsHeaders(response)
  response.writeHead(status, { 'Content-Type': JSON_TYPE }).end(JSON.stringify(payload))
}

export function sendNoContent(response: ServerResponse): void {
  setCorsHeaders(response)
  response.writeHead(204).end()
}

/** An answer that no web page may read. */
export function sendPrivateJson(response: ServerResponse, status: number, payload: unknown): void {
  response
    .writeHead(status, { 'Content-Type': JSON_TYPE, 'Cache-Control': 'no-store' })
    .end(JSON.stringify(payload))
}

/** Web pages send their origin along; the service process's own calls have none. */
export function isBrowserOriginated(request: IncomingMessage): boolean {
  return Boolean(request.headers.origin)
}
