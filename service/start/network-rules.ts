import { session, systemPreferences, type MediaAccessPermissionRequest } from 'electron'
import { buildCorsWebRequestUrlPatterns } from '../core/build-switches'
import { PORTS } from '../core/ports'
import { isUiOrigin, originOf } from '../core/ui-origin'

type Headers = Record<string, string[]>

const GATEWAY_ORIGINS = ['127.0.0.1', 'localhost'].map(host => `http://${host}:${PORTS.OPENCLAW_GATEWAY}`)

const ALWAYS_GRANTED = ['media', 'speaker-selection', 'display-capture']
/** Copy buttons, and event streams from the Host API, which the page reaches on the loopback. */
const GRANTED_TO_OUR_PAGES = ['clipboard-sanitized-write', 'loopback-network', 'local-network-access']

export function installPermissionRule(): void {
  session.defaultSession.setPermissionRequestHandler((_contents, permission, answer, request) => {
    if (permission === 'media' && process.platform === 'darwin') return void askMac(request).then(answer)
    answer(
      ALWAYS_GRANTED.includes(permission) ||
        (GRANTED_TO_OUR_PAGES.includes(permission) && isUiOrigin(originOf(request.requestingUrl))),
    )
  })
}

/** Against the will of its user macOS opens a microphone all the same, and it delivers silence. */
async function askMac({ mediaTypes = [] }: MediaAccessPermissionRequest): Promise<boolean> {
  const devices = mediaTypes.map(type => (type === 'audio' ? 'microphone' : 'camera'))
  const answers = await Promise.all(devices.map(device => systemPreferences.askForMediaAccess(device)))
  return !answers.includes(false)
}

/**
 * Lets the UI embed the gateway's own page and call the maker's cloud.
 * One listener for both, because a session keeps only the last one it was given.
 */
export function installHeaderRules(): void {
  const cloudPatterns = buildCorsWebRequestUrlPatterns()
  const urls = [...GATEWAY_ORIGINS.map(origin => `${origin}/*`), ...cloudPatterns]
  session.defaultSession.webRequest.onHeadersReceived({ urls }, ({ url, responseHeaders = {} }, answer) =>
    answer({
      responseHeaders: GATEWAY_ORIGINS.includes(originOf(url))
        ? allowFraming(responseHeaders)
        : allowCrossOrigin(responseHeaders),
    }),
  )
}

export function allowFraming(headers: Headers): Headers {
  const kept = Object.entries(headers).filter(([name]) => name.toLowerCase() !== 'x-frame-options')
  return Object.fromEntries(
    kept.map(([name, values]) => [
      name,
      name.toLowerCase() === 'content-security-policy'
        ? values.map(value => value.replace(/frame-ancestors\s+'none'/gi, "frame-ancestors 'self' *"))
        : values,
    ]),
  )
}

export function allowCrossOrigin(headers: Headers): Headers {
  const granted = {
    'Access-Control-Allow-Origin': ['*'],
    'Access-Control-Allow-Methods': ['GET, POST, PUT, DELETE, OPTIONS'],
    'Access-Control-Allow-Headers': ['Content-Type, Authorization'],
  }
  // The cloud's own answer may carry them in lower case; a web view refuses a header with two values.
  const replaced = Object.keys(granted).map(name => name.toLowerCase())
  const others = Object.entries(headers).filter(([name]) => !replaced.includes(name.toLowerCase()))
  return { ...Object.fromEntries(others), ...granted }
}
