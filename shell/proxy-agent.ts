import type { ProxyAgent } from 'undici'
import { rules } from './session'

const agents = new Map<string, ProxyAgent>()

/** The way a request takes under the session's proxy settings; none when it goes directly. */
export async function proxyAgentFor({ protocol, hostname }: URL): Promise<ProxyAgent | undefined> {
  const { mode, proxyRules = '', proxyBypassRules = '' } = rules.proxy
  if (mode !== 'fixed_servers' || proxyBypassRules.split(';').some(rule => bypasses(rule, hostname)))
    return undefined
  // "http=address;https=address;address for the rest"
  const servers = proxyRules.split(';')
  const scheme = `${protocol.slice(0, -1)}=`
  const server =
    servers.find(rule => rule.startsWith(scheme))?.slice(scheme.length) ??
    servers.find(rule => !rule.includes('='))
  if (!server) return undefined
  // Loaded only where there is a proxy: it would hold up every start.
  const undici = await import('undici')
  const agent = agents.get(server) ?? new undici.ProxyAgent({ uri: server, proxyTunnel: false })
  agents.set(server, agent)
  return agent
}

function bypasses(rule: string, hostname: string): boolean {
  if (rule === '<local>') return !hostname.includes('.')
  const domain = rule.replace(/^\*/, '')
  return domain.startsWith('.') ? hostname.endsWith(domain) : hostname === domain
}
