import { session, type ProxyConfig, type Session } from 'electron'
import type { AppSettings } from '#contract/app-settings'
import { logger } from './logger'
import { getAllSettings } from './settings'

export type ProxySettings = Pick<
  AppSettings,
  | 'proxyEnabled'
  | 'proxyServer'
  | 'proxyHttpServer'
  | 'proxyHttpsServer'
  | 'proxyAllServer'
  | 'proxyBypassRules'
>

/** The addresses to use for each kind of traffic, whether or not the proxy is switched on. */
export function resolveProxySettings(settings: ProxySettings) {
  const server = normalizeProxyServer(settings.proxyServer)
  const all = normalizeProxyServer(settings.proxyAllServer)
  return {
    httpProxy: normalizeProxyServer(settings.proxyHttpServer) || server || all,
    httpsProxy: normalizeProxyServer(settings.proxyHttpsServer) || server || all,
    allProxy: all || server,
    bypassRules: trimValue(settings.proxyBypassRules),
  }
}

/** The proxy as the web view's session takes it. */
export function buildSessionProxyConfig(settings: ProxySettings): ProxyConfig {
  if (!settings.proxyEnabled) return { mode: 'direct' }
  const { httpProxy, httpsProxy, allProxy, bypassRules } = resolveProxySettings(settings)
  const rules = [
    httpProxy && `http=${httpProxy}`,
    httpsProxy && `https=${httpsProxy}`,
    allProxy || httpsProxy || httpProxy,
  ].filter(Boolean)
  if (rules.length === 0) return { mode: 'direct' }
  const bypassed = bypassEntries(bypassRules)
  return {
    mode: 'fixed_servers',
    proxyRules: rules.join(';'),
    ...(bypassed.length > 0 && { proxyBypassRules: bypassed.join(';') }),
  }
}

/** The proxy for child processes. Empty values clear what they would inherit. */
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

/** Hands the proxy to the web view. Open connections are closed, so that none goes on by the old way. */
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
    config.proxyRules && `server=${maskCredentials(config.proxyRules)}`,
    config.proxyBypassRules && `bypass=${config.proxyBypassRules}`,
    skipCloseConnections && 'skipCloseConnections',
  ]
  logger.info(`Applied Electron proxy (${details.filter(Boolean).join(', ')})`)
}

/** Hides user name and password of every address in a text. */
export function maskCredentials(text: string): string {
  return text.replace(/:\/\/(?:(?!:\/\/).)*@/g, '://***@')
}

function normalizeProxyServer(value: unknown): string {
  const address = trimValue(value)
  return address === '' || /^[a-z][a-z0-9+.-]*:\/\//i.test(address) ? address : `http://${address}`
}

/** Settings can be imported, so a value may be anything. */
function trimValue(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

function bypassEntries(rules: string): string[] {
  return rules
    .split(/[,;\r\n]/)
    .map(entry => entry.trim())
    .filter(Boolean)
}
