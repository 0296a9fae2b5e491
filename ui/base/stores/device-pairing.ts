import { fieldsOf, flag, listOf, text, type Read } from '../read-record'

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

/** The gateway's own record. */
export const readDevicePairing: Read<DevicePairingRequest> = value => {
  const { requestId, deviceId, ...request } = readFields(value) ?? {}
  return requestId && deviceId ? { requestId, deviceId, ...request } : undefined
}

export const readDevicePairings = listOf(readDevicePairing)
