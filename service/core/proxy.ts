import { app, session, type AuthInfo, type ProxyConfig, type Session } from 'electron'
import type { AppSettings } from '#contract/app-settings'
import { trimmedText } from './json-object'
import { logger } from './logger'
import { getAllSettings } from './settings'

export const PROXY_KEYS = [
  'proxyEnabled',
  'proxyServer',
  'proxyHttpServer',
  'proxyHttpsServer',
  'proxyAllServer',
  'proxyBypassRules',
] as const
export type ProxySettings = Pick<AppSettings, (typeof PROXY_KEYS)[number]>

/** The addresses to use for each kind of traffic, whether or not the proxy is switched on. */
export function resolveProxySettings(settings: ProxySettings) {
  const server = normalizeProxyServer(settings.proxyServer)
  const all = normalizeProxyServer(settings.proxyAllServer)
  return {
    httpProxy: normalizeProxyServer(settings.proxyHttpServer) || server || all,
    httpsProxy: normalizeProxyServer(settings.proxyHttpsServer) || server || all,
    allProxy: all || server,
    bypassRules: trimmedText(settings.proxyBypassRules),
  }
}

/**
 * The proxy in the form that Chromium takes. It ignores an address with a password, and a proxy for all schemes that
 * stands behind those for a single one.
 */
export function buildSessionProxyConfig(settings: ProxySettings): ProxyConfig {
  if (!settings.proxyEnabled) return { mode: 'direct' }
  const { httpProxy, httpsProxy, allProxy, bypassRules } = resolveProxySettings(settings)
  const other = allProxy || httpsProxy || httpProxy
  if (!other) return { mode: 'direct' }
  const bypassed = bypassEntries(bypassRules)
  return {
    mode: 'fixed_servers',
    proxyRules: `http=${withoutLogin(httpProxy || other)};https=${withoutLogin(httpsProxy || other)}`,
    ...(bypassed.length > 0 && { proxyBypassRules: bypassed.join(';') }),
  }
}

/** The proxy for child processes. Empty values clear the variables that they would inherit from us. */
export function buildProxyEnv(settings: ProxySettings): Record<string, string> {
  const { httpProxy, httpsProxy, allProxy, bypassRules } = settings.proxyEnabled
    ? resolveProxySettings(settings)
    : { httpProxy: '', httpsProxy: '', allProxy: '', bypassRules: '' }
  const noProxy = bypassEntries(bypassRules).join(',')
  return {
    HTTP_PROXY: httpProxy,
    HTTPS_PROXY: httpsProxy,
    ALL_PROXY: allProxy,
    http_proxy: httpProxy,
    https_proxy: httpsProxy,
    all_proxy: allProxy,
    NO_PROXY: noProxy,
    no_proxy: noProxy,
  }
}

/** Hands the proxy to the web view, and closes open connections, so that none goes on through the former proxy. */
export async function applyProxySettings(
  settings?: ProxySettings,
  { skipCloseConnections = false } = {},
  webSession: Pick<Session, 'setProxy' | 'closeAllConnections'> = session.defaultSession,
): Promise<void> {
  const config = buildSessionProxyConfig(settings ?? (await getAllSettings()))
  await webSession.setProxy(config)
  if (!skipCloseConnections) {
    await webSession.closeAllConnections().catch((error: unknown) => {
      logger.debug('Failed to close existing connections after proxy update:', error)
    })
  }
  const details = [
    config.mode,
    config.proxyRules && `server=${config.proxyRules}`,
    config.proxyBypassRules && `bypass=${config.proxyBypassRules}`,
    skipCloseConnections && 'skipCloseConnections',
  ]
  logger.info(`Applied Electron proxy (${details.filter(Boolean).join(', ')})`)
}

/** Sends the stored login whenever the proxy asks a page's request for one. */
export function answerProxyLogins(): void {
  app.on('login', (event, _contents, { firstAuthAttempt }, asking, answer) => {
    if (!asking.isProxy) return
    event.preventDefault()
    void answerProxyLogin(asking, firstAuthAttempt, answer)
  })
}

/** Sends the login only once for each request (`isFirst`): a proxy that has refused it would ask for ever. */
export async function answerProxyLogin(
  asking: AuthInfo,
  isFirst: boolean | undefined,
  answer: (username?: string, password?: string) => void,
): Promise<void> {
  const login = isFirst === false ? undefined : findProxyLogin(asking, await getAllSettings())
  if (login) answer(login.username, login.password)
  else answer()
}

export function findProxyLogin({ isProxy, host, port }: AuthInfo, settings: ProxySettings) {
  if (!isProxy || !settings.proxyEnabled) return undefined
  const { httpProxy, httpsProxy, allProxy } = resolveProxySettings(settings)
  return [httpProxy, httpsProxy, allProxy].map(readProxyAddress).find(({ server, username }) => {
    if (!username || !URL.canParse(server)) return false
    const { protocol, hostname, port: ownPort } = new URL(server)
    return hostname === host && Number(ownPort || (protocol === 'https:' ? 443 : 80)) === port
  })
}

/** Takes "http://name:password@host:1" apart. The password may be typed as it is or percent-encoded. */
function readProxyAddress(address: string) {
  const [, scheme = '', login = '', host = ''] = /^(.*?:\/\/)(?:(.*)@)?([^/]*)/.exec(address) ?? []
  const [, username = '', password = ''] = /^([^:]*):?(.*)$/.exec(login) ?? []
  return { server: scheme + host, username: decoded(username), password: decoded(password) }
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

/** A proxy's address without name and password, as it may be shown and logged. */
export const withoutLogin = (address: string): string => readProxyAddress(address).server

/** Settings can be imported, so a value may be anything. */
function normalizeProxyServer(value: unknown): string {
  const address = trimmedText(value)
  return address === '' || /^[a-z][a-z0-9+.-]*:\/\//i.test(address) ? address : `http://${address}`
}

function bypassEntries(rules: string): string[] {
  return rules
    .split(/[,;\r\n]/)
    .map(entry => entry.trim())
    .filter(Boolean)
}
