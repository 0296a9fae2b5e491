import { base64ToBytes } from './base64'
import { addSessionSteps } from './session-steps'

/**
 * The bound kits' tokens for meeting connections, by the kit's id or serial number.
 * They live as long as the page and are never written to storage.
 */
const tokens = new Map<string, string>()

/** An earlier version stored the tokens here. */
const LEGACY_KEY = 'ternwick-account-device-tokens'
const removeLegacyTokens = () => globalThis.localStorage?.removeItem(LEGACY_KEY)
removeLegacyTokens()

const ENCODED = /^[A-Za-z0-9+/_-]{6,}={0,2}$/
// oxlint-disable-next-line no-control-regex -- bytes that decode to such characters weren't a text
const UNREADABLE = /[\u0000-\u0008\u000B\u000C\u000E-\u001F\uFFFD]/

/** The cloud hands some tokens out in Base64; anything that doesn't decode to a readable text is the token itself. */
export function decodeDeviceToken(text: string | null | undefined): string {
  const token = text?.trim() ?? ''
  const encoded = token.replace(/\s/g, '')
  if (encoded.length < 8 || encoded.length % 4 === 1 || !ENCODED.test(encoded)) return token
  try {
    const base64 = encoded.replace(/-/g, '+').replace(/_/g, '/').replace(/=+$/, '')
    const decoded = new TextDecoder('utf-8', { fatal: true }).decode(base64ToBytes(base64)).trim()
    const readable = decoded !== '' && decoded.length < token.length && !UNREADABLE.test(decoded)
    return readable ? decoded : token
  } catch {
    return token
  }
}

export const cachedDeviceToken = (deviceId: string): string => tokens.get(deviceId.trim()) ?? ''

/** The token from the cloud's list, else the one known to the caller, else the cached one. */
export function resolveDeviceToken(known: {
  deviceId: string
  existingToken?: string
  listToken?: string
}): string {
  return (
    decodeDeviceToken(known.listToken) || known.existingToken?.trim() || cachedDeviceToken(known.deviceId)
  )
}

const preview = (token: string) => (token ? `${token.slice(0, 4)}…` : '(empty)')

export function saveSessionDeviceToken(device: { deviceId: string; deviceToken: string }): void {
  const [id, token] = [device.deviceId.trim(), device.deviceToken.trim()]
  if (!id || !token) {
    console.warn('[session-device-tokens] 跳过保存', id || '(empty)', preview(token))
    return
  }
  tokens.set(id, token)
  console.info('[session-device-tokens] 已保存', id, preview(token))
}

export function clearDeviceTokensOnUnbind(device: { deviceId?: string; deviceSn?: string }): void {
  const keys = [device.deviceId, device.deviceSn].map(key => key?.trim()).filter(key => key !== undefined)
  const removed = keys.filter(key => tokens.delete(key))
  if (removed.length) console.info('[session-device-tokens] 解绑已清除 token', keys)
}

export function clearSessionDeviceTokens(): void {
  tokens.clear()
  removeLegacyTokens()
}
addSessionSteps({ signedOut: clearSessionDeviceTokens })
