/** The stand-ins of outside systems run on this machine under names of their own. */
import dns from 'node:dns'
import { syncBuiltinESMExports } from 'node:module'

const lookup = dns.lookup as (host: string, ...rest: unknown[]) => void
const atHome = (host: string) => (host.endsWith('.kelvane.test') ? '127.0.0.1' : host)
Object.assign(dns, { lookup: (host: string, ...rest: unknown[]) => lookup(atHome(host), ...rest) })
syncBuiltinESMExports()
