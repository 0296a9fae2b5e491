import { derivePublicKeyRaw, signDevicePayload, type DeviceIdentity } from './device-identity'

/** The versions of the gateway's protocol that we speak. */
const PROTOCOLS = { minProtocol: 3, maxProtocol: 4 }
const CLIENT = { id: 'gateway-client', displayName: 'Kelvane', version: '0.1.0' }
const MODE = 'ui'
const ROLE = 'operator'
const SCOPES = ['operator.admin']

/** The request that opens every connection: it answers the gateway's challenge. */
export function buildGatewayConnectFrame(
  nonce: string,
  token: string | undefined,
  identity: DeviceIdentity | undefined,
  platform: string,
) {
  return {
    type: 'req',
    id: `connect-${Date.now()}`,
    method: 'connect',
    params: {
      ...PROTOCOLS,
      client: { ...CLIENT, platform, mode: MODE },
      auth: { token },
      caps: [],
      role: ROLE,
      scopes: SCOPES,
      ...(identity && { device: describeDevice(identity, token, nonce) }),
    },
  }
}

function describeDevice(identity: DeviceIdentity, token = '', nonce: string) {
  const signedAt = Date.now()
  const signed = ['v2', identity.deviceId, CLIENT.id, MODE, ROLE, SCOPES.join(','), signedAt, token, nonce]
  return {
    id: identity.deviceId,
    publicKey: derivePublicKeyRaw(identity.publicKeyPem).toString('base64url'),
    signature: signDevicePayload(identity.privateKeyPem, signed.join('|')),
    signedAt,
    nonce,
  }
}
