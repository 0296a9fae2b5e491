/** Makes every name below `kelvane.test` mean this machine, where the stand-ins of outside systems run. */
import dns from 'node:dns'
import { syncBuiltinESMExports } from 'node:module'

const lookup = dns.lookup as (host: string, ...rest: unknown[]) => void
const atHome = (host: string) => (host.endsWith('.kelvane.test') ? '127.0.0.1' : host)
Object.assign(dns, { lookup: (host: string, ...rest: unknown[]) => lookup(atHome(host), ...rest) })
syncBuiltinESMExports()
