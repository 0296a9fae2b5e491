import type { IncomingMessage, ServerResponse } from 'node:http'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { isBlockedHostname } from '../core/blocked-hostname'
import { parseJsonBody, sendJson } from './json-http'

/** What both relays are asked: an address of the cloud, and the headers to send there. */
export interface RelayRequest {
  url: URL
  headers: Record<string, string>
  /** The rest of the page's request. */
  fields: Record<string, unknown>
}

/** The page asked for something that isn't relayed; told to it, and no matter for the log. */
export class RelayRefusal extends Error {
  constructor(
    readonly status: number,
    message: string,
  ) {
    super(message)
  }
}

export async function readRelayRequest(request: IncomingMessage): Promise<RelayRequest> {
  if (request.method !== 'POST') throw new RelayRefusal(405, 'Method not allowed')
  const fields = ((await parseJsonBody(request)) ?? {}) as Record<string, unknown>
  const text = typeof fields['url'] === 'string' ? fields['url'].trim() : ''
  if (text === '') throw new RelayRefusal(400, 'Missing url')
  if (!URL.canParse(text)) throw new RelayRefusal(400, 'Invalid url')
  const url = new URL(text)
  refuseOutsideCloud(url)
  // The body's length may change on its way.
  const headers = Object.entries((fields['headers'] ?? {}) as Record<string, unknown>)
    .filter(([name]) => name !== 'content-length' && name !== 'Content-Length')
    .map(([name, value]) => [name, String(value)])
  return { url, headers: Object.fromEntries(headers) as Record<string, string>, fields }
}

/** A redirect is held to the same rules as the first address. */
export async function fetchUpstream(url: URL, init: RequestInit, preferNodeFetch = false): Promise<Response> {
  return await proxyAwareFetch(url, init, { preferNodeFetch, onRedirect: refuseOutsideCloud })
}

export function sendFailure(response: ServerResponse, error: unknown): void {
  if (error instanceof RelayRefusal)
    sendJson(response, error.status, { success: false, error: error.message })
  else sendJson(response, 500, { success: false, error: String(error) })
}

function refuseOutsideCloud(url: URL): void {
  if (!['http:', 'https:'].includes(url.protocol)) {
    throw new RelayRefusal(400, 'Only http/https are allowed')
  }
  if (isBlockedHostname(url.hostname)) throw new RelayRefusal(403, 'Blocked hostname')
}
