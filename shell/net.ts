import type { ClientRequest, ClientRequestConstructorOptions, Net } from 'electron'
import { Readable, Writable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { loadFile } from './load-file'
import { proxyAgentFor } from './proxy-agent'

/** Chromium's names for what Node reports about a connection. */
const CHROMIUM_ERRORS: Record<string, string> = {
  ECONNREFUSED: 'net::ERR_CONNECTION_REFUSED',
  ECONNRESET: 'net::ERR_CONNECTION_RESET',
  ENOTFOUND: 'net::ERR_NAME_NOT_RESOLVED',
  EAI_AGAIN: 'net::ERR_NAME_NOT_RESOLVED',
  ENETUNREACH: 'net::ERR_INTERNET_DISCONNECTED',
  EHOSTUNREACH: 'net::ERR_ADDRESS_UNREACHABLE',
  UND_ERR_CONNECT_TIMEOUT: 'net::ERR_CONNECTION_TIMED_OUT',
  UND_ERR_SOCKET: 'net::ERR_EMPTY_RESPONSE',
}

export const net: Pick<Net, 'fetch' | 'request'> = {
  fetch(input, init) {
    const address = typeof input === 'string' ? input : input.url
    return address.startsWith('file:') ? loadFile(address) : fetch(input, init)
  },
  request: options => new OutgoingRequest(options) as unknown as ClientRequest,
}

/** Redirects are announced and never followed: the application asks their targets itself. */
class OutgoingRequest extends Writable {
  #options: ClientRequestConstructorOptions
  #chunks: Buffer[] = []
  #abort = new AbortController()

  constructor(options: ClientRequestConstructorOptions | string) {
    super({ emitClose: false })
    this.#options = typeof options === 'string' ? { url: options } : options
  }

  abort(): void {
    this.#abort.abort()
    this.emit('abort')
  }

  override _write(chunk: Buffer, _encoding: string, done: () => void): void {
    this.#chunks.push(chunk)
    done()
  }

  override _final(done: () => void): void {
    done()
    void this.#send()
  }

  async #send(): Promise<void> {
    const { url = '', method = 'GET', headers = {} } = this.#options
    try {
      const proxy = await proxyAgentFor(new URL(url))
      const response = await fetch(url, {
        method,
        headers: Object.entries(headers).map(([name, value]): [string, string] => [name, String(value)]),
        body: this.#chunks.length > 0 ? Buffer.concat(this.#chunks) : null,
        redirect: 'manual',
        signal: this.#abort.signal,
        ...(proxy && { dispatcher: proxy }),
      } as RequestInit)
      this.#answer(response, url)
    } catch (error) {
      if (!this.#abort.signal.aborted) this.emit('error', chromiumError(error))
    }
  }

  #answer(response: Response, url: string): void {
    const location = response.headers.get('location')
    if (location && [301, 302, 303, 307, 308].includes(response.status)) {
      void response.body?.cancel()
      this.emit('redirect', response.status, this.#options.method, new URL(location, url).href, {})
      return
    }
    const body = response.body ? Readable.fromWeb(response.body as ReadableStream) : Readable.from([])
    const incoming = Object.assign(body, {
      statusCode: response.status,
      statusMessage: response.statusText,
      headers: Object.fromEntries(response.headers),
    })
    this.emit('response', incoming)
  }
}

function chromiumError(error: unknown): Error {
  const cause = error instanceof Error ? (error.cause as NodeJS.ErrnoException | undefined) : undefined
  return new Error(CHROMIUM_ERRORS[cause?.code ?? ''] ?? 'net::ERR_FAILED', { cause: error })
}
