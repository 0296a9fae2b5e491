import type { AuthenticationResponseDetails, AuthInfo } from 'electron'
import type { IncomingMessage } from 'node:http'
import { app } from './app'
import { portOf, proxyFor } from './proxy-rules'

export interface Login {
  username: string
  password: string
}

type Answer = (username?: string, password?: string) => void

/** The logins that servers and proxies have been given, by origin, as the header that carries them. */
export const logins = new Map<string, string>()

export function rememberLogin(origin: string, { username, password }: Login): void {
  logins.set(origin, `Basic ${Buffer.from(`${username}:${password}`).toString('base64')}`)
}

/** Who wants a login, in Electron's words. */
export function authInfo(isProxy: boolean, origin: string, scheme: string, realm: string): AuthInfo {
  const url = new URL(origin)
  return { isProxy, scheme, host: url.hostname, port: portOf(url), realm }
}

/** The login that an answer asks for before it becomes the real one. */
export function challengeOf({ statusCode, headers }: IncomingMessage, url: URL) {
  const isProxy = statusCode === 407
  const wish = isProxy ? headers['proxy-authenticate'] : statusCode === 401 && headers['www-authenticate']
  const realm = /^basic realm="([^"]*)"/i.exec(String(wish))?.[1]
  const origin = (isProxy ? proxyFor(url) : url)?.origin
  if (realm === undefined || !origin) return undefined
  return { origin, info: authInfo(isProxy, origin, 'basic', realm) }
}

/** Settles with nothing when `ask` finds nobody who takes care of it, or when they don't know a login either. */
export function askForLogin(ask: (answer: Answer) => boolean): Promise<Login | undefined> {
  return new Promise(resolve => {
    const answer: Answer = (username, password) =>
      resolve(username === undefined || password === undefined ? undefined : { username, password })
    if (!ask(answer)) answer()
  })
}

/** Pages have no listeners of their own for it: the application answers for all of them. */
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
