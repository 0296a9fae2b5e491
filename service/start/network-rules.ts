import { session, systemPreferences, type MediaAccessPermissionRequest } from 'electron'
import { buildCorsWebRequestUrlPatterns } from '../core/build-switches'
import { PORTS } from '../core/ports'
import { isUiOrigin, originOf } from '../core/ui-origin'

type Headers = Record<string, string[]>

const GATEWAY_ORIGINS = ['127.0.0.1', 'localhost'].map(host => `http://${host}:${PORTS.OPENCLAW_GATEWAY}`)

const ALWAYS_GRANTED = ['media', 'speaker-selection', 'display-capture']
/** For buttons that copy text, and for the event streams of the Host API, which listens on the loopback address. */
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

/** Asks macOS for the user's permission. Without it macOS would still open the microphone, but deliver silence. */
async function askMac({ mediaTypes = [] }: MediaAccessPermissionRequest): Promise<boolean> {
  const devices = mediaTypes.map(type => (type === 'audio' ? 'microphone' : 'camera'))
  const answers = await Promise.all(devices.map(device => systemPreferences.askForMediaAccess(device)))
  return !answers.includes(false)
}

/**
 * Lets our pages embed the gateway's own page and call the cloud. One listener does both, because a session keeps only
 * the last one it was given.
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
  // The cloud may send the same headers in lower case. They are removed, since a page refuses an answer that has both.
  const replaced = Object.keys(granted).map(name => name.toLowerCase())
  const others = Object.entries(headers).filter(([name]) => !replaced.includes(name.toLowerCase()))
  return { ...Object.fromEntries(others), ...granted }
}
