import { isObject, text, type Capability, type Gateway, type JsonObject } from './capability'
import { readRecord, writeRecord } from './runtime-folder'

/** A device that wants to be let in. */
interface PairingRequest {
  requestId: string
  deviceId: string
  displayName: string
  clientId: string
  clientMode: string
  role: string
  scopes: string[]
}

interface Pairings {
  paired: string[]
  pending: PairingRequest[]
}

const FILE = 'devices/pairings.json'
const read = () => readRecord<Pairings>(FILE, { paired: [], pending: [] })

/**
 * The desktop application on this computer is let in by its token. Any other device waits until a person approves
 * it.
 */
const isApplication = (client: JsonObject) => client.id === 'gateway-client' && client.mode === 'ui'

/** Whether a device with a valid signature may come in. If not, an event asks the person to decide. */
export function admitDevice(deviceId: string, params: JsonObject, gateway: Gateway): boolean {
  const pairings = read()
  if (pairings.paired.includes(deviceId)) return true
  const client = isObject(params.client) ? params.client : {}
  if (isApplication(client)) {
    pairings.paired.push(deviceId)
    writeRecord(FILE, pairings)
    return true
  }
  if (!pairings.pending.some(request => request.deviceId === deviceId)) {
    const request: PairingRequest = {
      requestId: crypto.randomUUID(),
      deviceId,
      displayName: text(client.displayName),
      clientId: text(client.id),
      clientMode: text(client.mode),
      role: text(params.role),
      scopes: Array.isArray(params.scopes) ? params.scopes.map(String) : [],
    }
    pairings.pending.push(request)
    writeRecord(FILE, pairings)
    gateway.emit('device.pair.requested', request)
  }
  return false
}

export const pairings: Capability = {
  methods: {
    'device.pair.list': () => read(),
    'device.pair.approve': (params, gateway) => resolve(params, gateway, 'approved'),
    'device.pair.reject': (params, gateway) => resolve(params, gateway, 'rejected'),
  },
}

function resolve({ requestId }: JsonObject, gateway: Gateway, decision: 'approved' | 'rejected'): object {
  const { paired, pending } = read()
  const request = pending.find(one => one.requestId === requestId)
  if (!request) throw new Error('unknown requestId')
  writeRecord(FILE, {
    paired: decision === 'approved' ? [...paired, request.deviceId] : paired,
    pending: pending.filter(one => one !== request),
  })
  gateway.emit('device.pair.resolved', { requestId, deviceId: request.deviceId, decision })
  return { requestId }
}
