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
  // Written out first: a payload that can't be must not leave half a reply behind.
  const body = JSON.stringify(payload)
  setCorsHeaders(response)
  response.writeHead(status, { 'Content-Type': JSON_TYPE }).end(body)
}

export function sendNoContent(response: ServerResponse): void {
  setCorsHeaders(response)
  response.writeHead(204).end()
}

/** An answer that no web page may read. */
export function sendPrivateJson(response: ServerResponse, status: number, payload: unknown): void {
  const body = JSON.stringify(payload)
  response.writeHead(status, { 'Content-Type': JSON_TYPE, 'Cache-Control': 'no-store' }).end(body)
}

/** Web pages send their origin along; the service process's own calls have none. */
export function isBrowserOriginated(request: IncomingMessage): boolean {
  return Boolean(request.headers.origin)
}
