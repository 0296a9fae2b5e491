import { fieldsOf, flag, listOf, text, type Read } from '../read-record'

/** Another device's request to be paired with the gateway, or to be paired again (`isRepair`). */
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

const readFields = fieldsOf<DevicePairingRequest>({
  requestId: text,
  deviceId: text,
  displayName: text,
  clientId: text,
  clientMode: text,
  role: text,
  scopes: listOf(scope => (typeof scope === 'string' ? scope : undefined)),
  isRepair: flag,
})

/** Reads a request as the gateway sends it. */
export const readDevicePairing: Read<DevicePairingRequest> = value => {
  const { requestId, deviceId, ...request } = readFields(value) ?? {}
  return requestId && deviceId ? { requestId, deviceId, ...request } : undefined
}

export const readDevicePairings = listOf(readDevicePairing)
