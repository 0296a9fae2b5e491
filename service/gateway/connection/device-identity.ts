import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, sign } from 'node:crypto'
import { rename } from 'node:fs/promises'
import { writeJsonFile } from '../../core/json-file'
import { parseJsonObject } from '../../core/json-object'
import { logger } from '../../core/logger'
import { isNoFile, readTextFile } from '../../core/stat-file'

/** The keys by which the gateway recognises this installation, which the user may have paired with it. */
export interface DeviceIdentity {
  deviceId: string
  publicKeyPem: string
  privateKeyPem: string
}

/** The bytes before the 32 of an Ed25519 key in its SPKI form. */
const ED25519_HEADER = Buffer.from('302a300506032b6570032100', 'hex')

/**
 * Reads the identity, or makes one when there is none. A file with unusable content is replaced and kept beside the
 * new one; a file that can't be read raises, since the next attempt may find the paired identity again.
 */
export async function loadOrCreateDeviceIdentity(path: string): Promise<DeviceIdentity> {
  let text: string
  try {
    text = await readTextFile(path)
  } catch (error) {
    if (isNoFile(error, path)) return createIdentity(path)
    throw error
  }
  const stored = parseJsonObject(text)
  const identity = stored && readIdentity(stored)
  if (!identity) {
    const aside = `${path}.unusable-${Date.now()}`
    await rename(path, aside)
    logger.warn(`The device identity is unusable. It is kept as ${aside}, and a new one is made.`)
    return createIdentity(path)
  }
  if (identity.deviceId !== stored.deviceId) {
    await writeJsonFile(path, { ...stored, deviceId: identity.deviceId }).catch((error: unknown) =>
      logger.debug('The corrected device id could not be stored:', error),
    )
  }
  return identity
}

async function createIdentity(path: string): Promise<DeviceIdentity> {
  const identity = generateIdentity()
  await writeJsonFile(path, { version: 1, ...identity, createdAtMs: Date.now() }, { mode: 0o600 })
  return identity
}

function readIdentity({ version, publicKeyPem, privateKeyPem }: Record<string, unknown>) {
  if (version !== 1 || typeof publicKeyPem !== 'string' || typeof privateKeyPem !== 'string') return undefined
  try {
    const belongsTo = createPublicKey(createPrivateKey(privateKeyPem))
    if (!belongsTo.equals(createPublicKey(publicKeyPem))) return undefined
    return { deviceId: fingerprintPublicKey(publicKeyPem), publicKeyPem, privateKeyPem }
  } catch {
    return undefined // not a key
  }
}

export function generateIdentity(): DeviceIdentity {
  const { publicKey, privateKey } = generateKeyPairSync('ed25519', {
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  })
  return { deviceId: fingerprintPublicKey(publicKey), publicKeyPem: publicKey, privateKeyPem: privateKey }
}

function fingerprintPublicKey(publicKeyPem: string): string {
  return createHash('sha256').update(derivePublicKeyRaw(publicKeyPem)).digest('hex')
}

export function derivePublicKeyRaw(publicKeyPem: string): Buffer {
  const spki = createPublicKey(publicKeyPem).export({ type: 'spki', format: 'der' })
  const isEd25519 = spki.length === ED25519_HEADER.length + 32 && spki.indexOf(ED25519_HEADER) === 0
  return isEd25519 ? spki.subarray(ED25519_HEADER.length) : spki
}

export function signDevicePayload(privateKeyPem: string, payload: string): string {
  return sign(null, Buffer.from(payload), privateKeyPem).toString('base64url')
}
