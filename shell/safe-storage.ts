import type { SafeStorage } from 'electron'
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

const ALGORITHM = 'aes-256-gcm'
const KEY_BYTES = 32
const IV_BYTES = 12
const TAG_BYTES = 16

/**
 * Replaces the system's keychain by a key in a file that only its owner can read.
 * KELVANE_NO_KEYCHAIN makes it behave like a computer without one.
 */
export const safeStorage: Pick<SafeStorage, 'isEncryptionAvailable' | 'encryptString' | 'decryptString'> = {
  isEncryptionAvailable: () => !process.env['KELVANE_NO_KEYCHAIN'],

  encryptString(text) {
    const iv = randomBytes(IV_BYTES)
    const cipher = createCipheriv(ALGORITHM, key(), iv)
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return Buffer.concat([iv, cipher.getAuthTag(), encrypted])
  },

  decryptString(bytes) {
    const decipher = createDecipheriv(ALGORITHM, key(), bytes.subarray(0, IV_BYTES))
    decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
    return decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8')
  },
}

function key(): Buffer {
  if (!safeStorage.isEncryptionAvailable()) throw new Error('Encryption is not available.')
  const folder = join(homedir(), '.kelvane-shell')
  const file = join(folder, 'keychain')
  const kept = existsSync(file) ? readFileSync(file) : undefined
  // A full disk or a crash may have left the file empty.
  if (kept?.length === KEY_BYTES) return kept
  mkdirSync(folder, { recursive: true })
  const fresh = randomBytes(KEY_BYTES)
  writeFileSync(file, fresh, { mode: 0o600 })
  return fresh
}
