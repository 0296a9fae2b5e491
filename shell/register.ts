/** Loaded ahead of the application (`node --import`): makes `import 'electron'` answer with this shell. */
import dns from 'node:dns'
import { register, syncBuiltinESMExports } from 'node:module'

register('./resolve.js', import.meta.url)

// The stand-ins of outside systems run on this machine under names of their own.
const lookup = dns.lookup as (host: string, ...rest: unknown[]) => void
const atHome = (host: string) => (host.endsWith('.kelvane.test') ? '127.0.0.1' : host)
Object.assign(dns, { lookup: (host: string, ...rest: unknown[]) => lookup(atHome(host), ...rest) })
syncBuiltinESMExports()
