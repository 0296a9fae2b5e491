import type { AuthenticationResponseDetails, AuthInfo } from 'electron'
import type { IncomingMessage } from 'node:http'
import { app } from './app'
import { portOf, proxyFor } from './proxy-rules'

export interface Login {
  username: string
  password: string
}

type Answer = (username?: string, password?: string) => void

/** For the origin of each server or proxy that has been given a login: the header value that carries it. */
export const logins = new Map<string, string>()

export function rememberLogin(origin: string, { username, password }: Login): void {
  logins.set(origin, `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}`)
}

/** Describes the server or proxy that wants a login, as Electron does. */
export function authInfo(isProxy: boolean, origin: string, scheme: string, realm: string): AuthInfo {
  const url = new URL(origin)
  return { isProxy, scheme, host: url.hostname, port: portOf(url), realm }
}

/** Which server or proxy wants a login, if this answer is a refusal that asks for one. */
export function challengeOf({ statusCode, headers }: IncomingMessage, url: URL) {
  const isProxy = statusCode === 407
  const wish = isProxy ? headers['proxy-authenticate'] : statusCode === 401 && headers['www-authenticate']
  const realm = /^basic realm="([^"]*)"/i.exec(String(wish))?.[1]
  const origin = (isProxy ? proxyFor(url) : url)?.origin
  if (realm === undefined || !origin) return undefined
  return { origin, info: authInfo(isProxy, origin, 'basic', realm) }
}

/** Settles with nothing when `ask` finds no listener, or when the listener has no login. */
export function askForLogin(ask: (answer: Answer) => boolean): Promise<Login | undefined> {
  return new Promise(resolve => {
    const answer: Answer = (username, password) =>
      resolve(username === undefined || password === undefined ? undefined : { username, password })
    if (!ask(answer)) answer()
  })
}

/** Asks the application's listener for `login`, which answers for all pages. */
export function askForPageLogin(
  page: object,
  details: Pick<AuthenticationResponseDetails, 'url' | 'firstAuthAttempt'>,
  info: AuthInfo,
): Promise<Login | undefined> {
  return askForLogin(answer => {
    let prevented = false
    app.emit('login', { preventDefault: () => (prevented = true) }, page, details, info, answer)
    return prevented
  })
}
