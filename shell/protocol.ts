import type { Protocol } from 'electron'

type Answer = (request: Request) => Response | Promise<Response>

const answers = new Map<string, Answer>()
const schemes: string[] = []

export const protocol: Pick<Protocol, 'registerSchemesAsPrivileged' | 'handle' | 'isProtocolHandled'> = {
  registerSchemesAsPrivileged: entries => void schemes.push(...entries.map(entry => entry.scheme)),
  handle: (scheme, answer) => void answers.set(scheme, answer as Answer),
  isProtocolHandled: scheme => answers.has(scheme),
}

/**
 * Chromium doesn't know the application's own schemes, so their pages come from a loopback server. Its host name is
 * made of the scheme: it stays the same at every start, and the pages keep their storage.
 */
const hostOf = (scheme: string) => `${scheme}.localhost`

/** Makes Chromium find the pages of each registered scheme at the page server. */
export const resolverRules = (port: number): string =>
  schemes.map(scheme => `MAP ${hostOf(scheme)} 127.0.0.1:${port}`).join(',')

/** The address under which Chromium loads a page of ours. */
export function browserAddress(address: string): string {
  const scheme = schemes.find(name => address.startsWith(`${name}://`))
  if (!scheme) return address
  const path = address.slice(scheme.length + '://'.length).replace(/^[^/]*/, '')
  return `http://${hostOf(scheme)}${path || '/'}`
}

/** Any page origin of ours, for a window that has to exist before its address is known. */
export const anyPageOrigin = (): string => `http://${hostOf(schemes[0] ?? 'app')}`

export const isPageHost = (host: string | undefined): boolean =>
  schemes.some(scheme => hostOf(scheme) === host)

export async function answerPageRequest(host: string, path: string, method: string): Promise<Response> {
  const scheme = schemes.find(name => hostOf(name) === host)
  const answer = scheme && answers.get(scheme)
  if (!answer) return new Response('Not Found', { status: 404 })
  return answer(new Request(`${scheme}://.${path}`, { method }))
}
