/*
 * Keeps one email and password, encrypted with Electron's safeStorage, in a single record that
 * each save replaces. Clearing by email first reads the record back, since the stored email can't
 * be compared while it is encrypted. Failures don't reach the callers as exceptions, so a null
 * credential can mean a missing record or an unreadable one.
 */
import { safeStorage } from 'electron'
import { reasonText } from '#contract/reasons'
import type { SavedCredential } from '#contract/saved-credential'
import { lazyJsonStore } from '../core/json-store'
import { logger } from '../core/logger'

interface BiometricCredentialRecord {
  /** In Base64, as `encryptedPassword`. */
  encryptedEmail: string
  encryptedPassword: string
  savedAt: string
}

const PLAIN_MARK = 'plain:'

const getBiometricStore = lazyJsonStore<{ credential: BiometricCredentialRecord | null }>(
  'biometric-credentials',
  () => ({ credential: null }),
)

/**
 * When this returns false because encryption is unavailable or fails, an earlier record stays as
 * it was: both fields are encrypted before the store is touched.
 */
export async function saveCredential(email: string, password: string): Promise<boolean> {
  try {
    if (!safeStorage.isEncryptionAvailable()) {
      logger.warn('[Biometric] The secure storage is unavailable: nothing was saved')
      return false
    }
    const encrypt = (text: string) => safeStorage.encryptString(text).toString('base64')
    getBiometricStore().set('credential', {
      encryptedEmail: encrypt(email),
      encryptedPassword: encrypt(password),
      savedAt: new Date().toISOString(),
    })
    logger.info('[Biometric] 账号密码已加密存储')
    return true
  } catch (error) {
    logger.error('[Biometric] 保存凭证失败:', error)
    return false
  }
}

export async function getCredential(): Promise<SavedCredential | null> {
  try {
    const record = getBiometricStore().get('credential')
    if (!record) return null
    return { email: decrypt(record.encryptedEmail), password: decrypt(record.encryptedPassword) }
  } catch (error) {
    logger.error('[Biometric] 获取凭证失败:', error)
    return null
  }
}

/** Deletes the stored password; with `email`, only if it belongs to that account or can't be read any more. */
export async function clearCredential(email?: string): Promise<void> {
  try {
    const saved = email === undefined ? null : await getCredential()
    if (saved && saved.email.trim().toLowerCase() !== email?.trim().toLowerCase()) return
    getBiometricStore().set('credential', null)
    logger.info('[Biometric] 凭证已清除')
  } catch (error) {
    logger.error('[Biometric] 清除凭证失败:', error)
  }
}

/**
 * Looks only for a record and doesn't decrypt it, so getCredential may still return null after a
 * true.
 */
export async function hasCredential(): Promise<boolean> {
  try {
    return getBiometricStore().get('credential') != null
  } catch {
    return false
  }
}

/** Fields that begin with "plain:" were stored without encryption; they are only read. */
function decrypt(field: string): string {
  // The mark lies inside the Base64, so the field is decoded before the test. Decryption gets the
  // bytes and not the text, because reading encrypted bytes as UTF-8 would garble them.
  const bytes = Buffer.from(field, 'base64')
  const text = bytes.toString('utf8')
  if (text.startsWith(PLAIN_MARK)) return text.slice(PLAIN_MARK.length)
  if (!safeStorage.isEncryptionAvailable()) throw new Error(reasonText('The secure storage is unavailable'))
  return safeStorage.decryptString(bytes)
}
