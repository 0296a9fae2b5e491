import { rules } from './session'

/** Hosts that are never reached through a proxy. */
const THIS_COMPUTER = /^(localhost|.+\.localhost|127\..+|\[::1\]|169\.254\..+)$/

/**
 * The proxy that a request takes under the session's settings, read as Chromium reads them: the first entry decides
 * whether one proxy serves everything or each scheme has its own. An address with a login or a blank is ignored.
 */
export function proxyFor({ protocol, hostname }: URL): URL | undefined {
  const { mode, proxyRules = '', proxyBypassRules = '' } = rules.proxy
  if (mode !== 'fixed_servers' || THIS_COMPUTER.test(hostname)) return undefined
  if (proxyBypassRules.split(';').some(rule => bypasses(rule, hostname))) return undefined
  const entries = proxyRules.split(';')
  const scheme = `${protocol.slice(0, -1)}=`
  const address = entries[0]?.includes('=')
    ? entries.find(entry => entry.startsWith(scheme))?.slice(scheme.length)
    : entries[0]
  if (!address || address.includes('@')) return undefined
  const url = address.includes('://') ? address : `http://${address}`
  return URL.canParse(url) ? new URL(url) : undefined
}

function bypasses(rule: string, hostname: string): boolean {
  if (rule === '<local>') return !hostname.includes('.')
  const domain = rule.replace(/^\*/, '')
  return domain.startsWith('.') ? hostname.endsWith(domain) : hostname === domain
}

export const portOf = ({ protocol, port }: URL): number => Number(port) || (protocol === 'https:' ? 443 : 80)
