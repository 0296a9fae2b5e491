import { createHash, createPublicKey, verify } from 'node:crypto'
import { isObject, text, type Gateway, type JsonObject } from './capability'
import { habits } from './habits'
import { admitDevice } from './pairings'

/** The version of the protocol that the gateway speaks. */
export const protocol = (): number => (habits.areEarlier ? 3 : 4)

const MAX_CLOCK_DIFFERENCE_MS = 10 * 60 * 1000
/** The head of an Ed25519 key in the DER format. The key's 32 bytes follow it. */
const KEY_HEADER = Buffer.from('302a300506032b6570032100', 'hex')

/** What a client that is let in may do. */
export interface Admission {
  scopes: string[]
  /** The client has asked for news of all sessions. */
  hearsSessions?: boolean
}

/** Decides by the first request of a connection what the client may do. Throws the reason for a refusal. */
export function admit(params: JsonObject, nonce: string, token: string, gateway: Gateway): Admission {
  const { minProtocol, maxProtocol, auth, client, device, scopes } = params
  if (!(Number(minProtocol) <= protocol() && protocol() <= Number(maxProtocol)))
    throw new Error('protocol mismatch')
  if (token && (!isObject(auth) || auth.token !== token)) throw new Error('unauthorized: token mismatch')
  if (!isObject(device)) {
    if (isObject(client) && client.id === 'openclaw-control-ui')
      throw new Error('control ui requires device identity (use HTTPS or localhost secure context)')
    // It is let in, but may ask for nothing.
    return { scopes: [] }
  }
  checkSignature(params, device, nonce)
  if (!admitDevice(text(device.id), params, gateway)) throw new Error('pairing required')
  return { scopes: Array.isArray(scopes) ? scopes.map(String) : [] }
}

function checkSignature(params: JsonObject, device: JsonObject, nonce: string): void {
  const client = isObject(params.client) ? params.client : {}
  const auth = isObject(params.auth) ? params.auth : {}
  const rawKey = Buffer.from(text(device.publicKey), 'base64url')
  if (createHash('sha256').update(rawKey).digest('hex') !== device.id) throw new Error('device id mismatch')
  if (device.nonce !== nonce) throw new Error('device nonce mismatch')
  if (!(Math.abs(Date.now() - Number(device.signedAt)) < MAX_CLOCK_DIFFERENCE_MS))
    throw new Error('device signature expired')

  const scopes = Array.isArray(params.scopes) ? params.scopes : []
  const signed = ['v2', device.id, client.id, client.mode, params.role, scopes.join(',')]
  signed.push(device.signedAt, auth.token ?? '', nonce)
  const key = createPublicKey({ key: Buffer.concat([KEY_HEADER, rawKey]), format: 'der', type: 'spki' })
  const signature = Buffer.from(text(device.signature), 'base64url')
  if (!verify(null, Buffer.from(signed.join('|')), key, signature))
    throw new Error('device signature invalid')
}
