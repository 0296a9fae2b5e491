const LOCAL_IPV4 = /^(0|10|127)\.|^192\.168\.|^172\.(1[6-9]|2\d|3[01])\./

/** An IPv4 address inside an IPv6 one: mapped, compatible, or behind a translator. */
const WRAPPED_IPV4 = /^\[(?:::|::ffff:|::ffff:0:|64:ff9b::)([0-9a-f]{1,4}):([0-9a-f]{1,4})\]$/

/**
 * Whether a relayed request may not go to this host, because it is this machine or in its private network.
 * Judged by the text alone; a name that merely leads to a private address is allowed.
 */
export function isBlockedHostname(hostname: string): boolean {
  const host = unwrapIpv4(canonicalHost(hostname))
  return (
    host === '' ||
    host === 'localhost' ||
    host.endsWith('.localhost') ||
    host === '[::]' ||
    host === '[::1]' ||
    LOCAL_IPV4.test(host)
  )
}

function canonicalHost(hostname: string): string {
  const host = hostname.trim().toLowerCase().replace(/\.+$/, '')
  if (!host.includes(':')) return host
  const address = `http://[${host.replace(/^\[|\]$/g, '')}]`
  return URL.canParse(address) ? new URL(address).hostname : ''
}

function unwrapIpv4(host: string): string {
  const [, high, low] = WRAPPED_IPV4.exec(host) ?? []
  if (!high || !low) return host
  return [high, low]
    .map(part => Number.parseInt(part, 16))
    .flatMap(part => [part >> 8, part & 255])
    .join('.')
}
