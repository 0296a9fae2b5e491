/** Another device asks the gateway to be let in, or to be known again. */
export interface DevicePairingRequest {
  requestId: string
  deviceId: string
  displayName?: string
  clientId?: string
  clientMode?: string
  role?: string
  scopes?: string[]
  isRepair?: boolean
}

const isText = (value: unknown): value is string => typeof value === 'string'
const OPTIONAL_TEXTS = ['displayName', 'clientId', 'clientMode', 'role'] as const

/** The gateway's own record; undefined when it is none. */
export function readDevicePairing(value: unknown): DevicePairingRequest | undefined {
  if (typeof value !== 'object' || value === null) return undefined
  const record = value as Record<string, unknown>
  const { requestId, deviceId, scopes, isRepair } = record
  if (!isText(requestId) || !isText(deviceId)) return undefined
  const request: DevicePairingRequest = { requestId, deviceId }
  for (const field of OPTIONAL_TEXTS) {
    const text = record[field]
    if (isText(text)) request[field] = text
  }
  if (Array.isArray(scopes)) request.scopes = scopes.filter(isText)
  if (typeof isRepair === 'boolean') request.isRepair = isRepair
  return request
}
