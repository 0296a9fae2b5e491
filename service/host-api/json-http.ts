import { constants } from 'node:buffer'
import type { IncomingMessage, ServerResponse } from 'node:http'

const JSON_TYPE = 'application/json; charset=utf-8'

/** Reads the request's body as JSON. An empty body counts as an empty object. */
export async function parseJsonBody(
  request: IncomingMessage,
  maxBytes = constants.MAX_STRING_LENGTH,
): Promise<unknown> {
  const text = (await readText(request, maxBytes)).trim()
  try {
    return text === '' ? {} : JSON.parse(text)
  } catch {
    // The parser's own error quotes the body, whose keys and passwords would then stand in the log.
    throw new SyntaxError('The request holds no valid JSON')
  }
}

/** Stops at `maxBytes`: a body without end would fill the memory. */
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
  // Comes before the first write: a payload that can't be turned into JSON must not leave half a reply.
  const body = JSON.stringify(payload)
  setCorsHeaders(response)
  response.writeHead(status, { 'Content-Type': JSON_TYPE }).end(body)
}

export function sendNoContent(response: ServerResponse): void {
  setCorsHeaders(response)
  response.writeHead(204).end()
}

/** Sends an answer that browsers keep from foreign pages. */
export function sendPrivateJson(response: ServerResponse, status: number, payload: unknown): void {
  const body = JSON.stringify(payload)
  response.writeHead(status, { 'Content-Type': JSON_TYPE, 'Cache-Control': 'no-store' }).end(body)
}

/** Whether a web page sent the request: browsers add its origin, other programs don't. */
export function isBrowserOriginated(request: IncomingMessage): boolean {
  return Boolean(request.headers.origin)
}
