import type { ClientRequest, ClientRequestConstructorOptions, Net } from 'electron'
import { Writable } from 'node:stream'
import { app } from './app'
import { exchange, type Answer, type Call } from './http-exchange'
import { askForLogin, challengeOf, rememberLogin } from './http-login'
import { loadFile } from './load-file'

/** Chromium's names for what Node reports about a connection. */
const CHROMIUM_ERRORS: Record<string, string> = {
  ECONNREFUSED: 'net::ERR_CONNECTION_REFUSED',
  ECONNRESET: 'net::ERR_CONNECTION_RESET',
  ENOTFOUND: 'net::ERR_NAME_NOT_RESOLVED',
  EAI_AGAIN: 'net::ERR_NAME_NOT_RESOLVED',
  ENETUNREACH: 'net::ERR_INTERNET_DISCONNECTED',
  EHOSTUNREACH: 'net::ERR_ADDRESS_UNREACHABLE',
  ETIMEDOUT: 'net::ERR_CONNECTION_TIMED_OUT',
}

/** Chromium refuses requests that set one of these headers. */
const RESTRICTED_HEADERS = /^(content-length|host|trailer|te|upgrade|cookie2|keep-alive|transfer-encoding)$/i

const MAX_ATTEMPTS = 32

export const net: Pick<Net, 'fetch' | 'request'> = {
  fetch(input, init) {
    const address = typeof input === 'string' ? input : input.url
    return address.startsWith('file:') ? loadFile(address) : fetch(input, init)
  },
  request: options => new OutgoingRequest(options) as unknown as ClientRequest,
}

/** Redirects are reported, not followed: the application requests the new address itself. */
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
    this.#send().then(
      // Outside the promise, since an error thrown by a listener is the application's own and not the request's.
      answer => process.nextTick(() => this.#announce(answer)),
      (error: unknown) => {
        if (!this.#abort.signal.aborted) this.emit('error', chromiumError(error))
      },
    )
  }

  async #send(): Promise<Answer> {
    const { url: address = '', method = 'GET', headers = {} } = this.#options
    if (Object.keys(headers).some(name => RESTRICTED_HEADERS.test(name)))
      throw new Error('net::ERR_INVALID_ARGUMENT')
    const url = new URL(address)
    const body = Buffer.concat(this.#chunks)
    const call: Call = {
      url,
      method,
      headers: {
        'user-agent': `${app.getName()}/${app.getVersion()}`,
        'accept-encoding': 'range' in headers ? 'identity' : 'gzip, deflate',
        ...(body.length > 0 && { 'content-length': body.length }),
        ...headers,
      },
      body,
      signal: this.#abort.signal,
    }
    for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt++) {
      const answer = await exchange(call)
      const challenge = challengeOf(answer.message, url)
      const login = challenge && (await askForLogin(reply => this.emit('login', challenge.info, reply)))
      if (!login) return answer
      answer.body.destroy()
      rememberLogin(challenge.origin, login)
    }
    throw new Error('net::ERR_TOO_MANY_RETRIES')
  }

  #announce({ message, body }: Answer): void {
    const { statusCode = 0, statusMessage = '', headers } = message
    if (headers.location && [301, 302, 303, 307, 308].includes(statusCode)) {
      body.destroy()
      const target = new URL(decode(headers.location), this.#options.url).href
      this.emit('redirect', statusCode, this.#options.method, target, {})
      this.emit('error', new Error('Redirect was cancelled'))
      return
    }
    const incoming = Object.assign(body, {
      statusCode,
      statusMessage: decode(statusMessage),
      headers: Object.fromEntries(
        Object.entries(headers).map(([name, value = '']) => [
          name,
          typeof value === 'string' ? decode(value) : value.map(decode),
        ]),
      ),
    })
    this.emit('response', incoming)
  }
}

/** Electron reads header texts as UTF-8; Node makes one character of each byte. */
const decode = (bytes: string) => Buffer.from(bytes, 'latin1').toString()

function chromiumError(error: unknown): Error {
  const { code = '', message } = error as NodeJS.ErrnoException
  if (message.startsWith('net::')) return error as Error
  return new Error(CHROMIUM_ERRORS[code] ?? 'net::ERR_FAILED', { cause: error })
}
