import {
  APP_API_BASE_URL,
  APP_API_WS_URL,
  APP_HTTPS_URL,
  CLOUD_URL,
  HTTP_API_BASE_URL,
  HTTP_PROXY_TARGET,
  HTTPS_URL,
} from '#contract/build-settings'

/** Sent with every request, so that the cloud knows which application asks. */
export const CLOUD_APP_NAME = 'com.sundra.vask.qorv.aimeeting'
export const CLOUD_GATEWAY_PATH = '/appserver/gateway/app/v1'

/** The parts of the cloud; a build may give each an address of its own. */
type CloudRoute = 'appserver' | 'httpApi'

const isAbsoluteHttp = (address: string): boolean => /^https?:\/\//i.test(address)
const withoutFinalSlash = (address: string) => address.replace(/\/+$/, '')

const builtAddresses = {
  HTTP_PROXY_TARGET,
  APP_API_BASE_URL,
  APP_HTTPS_URL,
  HTTP_API_BASE_URL,
  HTTPS_URL,
  APP_API_WS_URL,
}

/** The origin of a part of the cloud. A part's own address may be a mere path; then its HTTPS address counts. */
export function resolveCloudBaseUrl(route?: CloudRoute, addresses = builtAddresses): string {
  if (addresses.HTTP_PROXY_TARGET) return withoutFinalSlash(addresses.HTTP_PROXY_TARGET)
  const [own, https] = {
    appserver: [addresses.APP_API_BASE_URL, addresses.APP_HTTPS_URL],
    httpApi: [addresses.HTTP_API_BASE_URL, addresses.HTTPS_URL],
    none: ['', ''],
  }[route ?? 'none'] as [string, string]
  const origin = own.startsWith('/') ? https : own
  if (isAbsoluteHttp(origin)) return withoutFinalSlash(origin)
  return withoutFinalSlash(
    /^wss?:\/\//.test(addresses.APP_API_WS_URL) ? addresses.APP_API_WS_URL.replace(/^ws/, 'http') : CLOUD_URL,
  )
}

/** The origin of the meeting cloud's sockets. */
export function resolveCloudWsUrl(): string {
  const own = builtAddresses.APP_API_WS_URL
  const origin = /^wss?:\/\//.test(own) ? own : resolveCloudBaseUrl('httpApi').replace(/^http/, 'ws')
  return withoutFinalSlash(origin)
}

const API_PREFIX = '/halvik-fennaro-apis'

function routeOf(address: string): CloudRoute | undefined {
  if (address.startsWith('/appserver')) return 'appserver'
  const path = isAbsoluteHttp(address) && URL.canParse(address) ? new URL(address).pathname : address
  return path.startsWith(API_PREFIX) || /^\/halvik-fennaro(\/|$)/.test(path) ? 'httpApi' : undefined
}

/** The address a request is really sent to. Paths below "/api/" belong to the page's own origin. */
export function mapCloudUrl(address: string): string {
  if (address.startsWith('/api/')) return address
  if (isAbsoluteHttp(address)) {
    if (!URL.canParse(address)) return address
    const url = new URL(address)
    if (!url.pathname.startsWith(API_PREFIX)) return address
    url.pathname = url.pathname.slice(API_PREFIX.length)
    return url.href
  }
  if (!address.startsWith('/')) return address
  return (
    resolveCloudBaseUrl(routeOf(address)) +
    (address.startsWith(API_PREFIX) ? address.slice(API_PREFIX.length) : address)
  )
}
