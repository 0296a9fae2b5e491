import { constants } from 'node:buffer'
import type { IncomingMessage, ServerResponse } from 'node:http'

const JSON_TYPE = 'application/json; charset=utf-8'

/** The request's body as JSON; an empty one counts as an empty object. */
export async function parseJsonBody(
  request: IncomingMessage,
  maxBytes = constants.MAX_STRING_LENGTH,
): Promise<unknown> {
  const text = (await readText(request, maxBytes)).trim()
  try {
    return text === '' ? {} : JSON.parse(text)
  } catch {
    // The parser's own error quotes the text, and a key that stands there would be in the log.
    throw new SyntaxError('The request holds no valid JSON')
  }
}

/** Some program may send without end, and take all memory. */
async function readText(request: IncomingMessage, maxBytes: number): Promise<string> {
  const parts: Buffer[] = []
  let length = 0
  for await (const part of request) {
    length += (part as Buffer).length
    if (length > maxBytes) throw new RangeError('The request is too long')
    parts.push(part as Buffer)
  }
  return Buffer.concat(parts).toString('utf8')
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
