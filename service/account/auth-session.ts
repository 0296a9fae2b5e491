import { safeStorage } from 'electron'
import { lazyJsonStore } from '../core/json-store'
import { logger } from '../core/logger'

interface AuthSession {
  token: string
  /** The user's record as the page sent it; the service process never reads it. */
  user: unknown
}

interface AuthSessionRecord {
  /** The token and the user's record, in Base64. */
  payload: string
  /** "base64" marks a payload that was stored without encryption; such records are only read. */
  encoding: 'safeStorage' | 'base64'
  savedAt: string
}

const getAuthSessionStore = lazyJsonStore<{ session: AuthSessionRecord | null }>('auth-session', () => ({
  session: null,
}))

/** Stores the sign-in, so that it is still there when the page has lost its own storage. A blank token deletes it. */
export async function saveAuthSession(session: AuthSession): Promise<void> {
  const token = session.token.trim()
  if (token === '') return await clearAuthSession()
  if (!safeStorage.isEncryptionAvailable()) {
    logger.warn('[AuthSession] The secure storage is unavailable: the sign-in is not kept')
    return await clearAuthSession()
  }
  const payload = safeStorage.encryptString(JSON.stringify({ token, user: session.user ?? null }))
  getAuthSessionStore().set('session', {
    payload: payload.toString('base64'),
    encoding: 'safeStorage',
    savedAt: new Date().toISOString(),
  })
}

/** Undefined when no sign-in is stored, or when it can't be read any more. */
export async function loadAuthSession(): Promise<AuthSession | undefined> {
  const record = getAuthSessionStore().get('session')
  if (!record?.payload) return undefined
  try {
    const bytes = Buffer.from(record.payload, 'base64')
    if (record.encoding !== 'base64' && !safeStorage.isEncryptionAvailable()) {
      logger.error('[AuthSession] safeStorage 不可用，无法解密登录态')
      return undefined
    }
    const text = record.encoding === 'base64' ? bytes.toString('utf8') : safeStorage.decryptString(bytes)
    const { token, user } = JSON.parse(text) as { token?: unknown; user?: unknown }
    if (typeof token !== 'string' || token.trim() === '') return undefined
    return { token: token.trim(), user: user ?? null }
  } catch (error) {
    logger.error('[AuthSession] 读取登录态失败，按未登录处理:', error)
    return undefined
  }
}

export async function clearAuthSession(): Promise<void> {
  getAuthSessionStore().set('session', null)
}
