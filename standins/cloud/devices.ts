import { createHash, randomUUID } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { FACTORY_KIT } from '../factory-kit'
import { Refusal, signedIn, text, type Call, type Capability } from './capability'

/** A meeting kit bound to an account, as the cloud lists it. */
export interface BoundDevice {
  deviceId: string
  deviceSn: string
  productId: string
  deviceType: 'ipc'
  deviceName: string
  deviceImage?: string
  deviceToken: string
}

export interface DeviceState {
  /** By user id. */
  bound: Map<string, BoundDevice[]>
  /** The secret that the maker has written into each kit, by triad id. */
  secrets: Map<string, string>
  /** Serial numbers of the kits that have announced themselves. */
  activated: Set<string>
}

export const freshDevices = (): DeviceState => ({
  bound: new Map(),
  secrets: new Map([[FACTORY_KIT.triadId, FACTORY_KIT.secret]]),
  activated: new Set(),
})

const WRONG_PARAMETER = 20001
const WRONG_SIGN = 1004
const BOUND_TO_ANOTHER_ACCOUNT = 5003

/** The kit's picture, served from the pages' own pictures. */
const PICTURE = 'ui/base/pictures/camera.svg'

const devicesOf = (call: Call): BoundDevice[] => call.state.devices.bound.get(signedIn(call).userId) ?? []

function ownDevice(call: Call): BoundDevice {
  const device = devicesOf(call).find(({ deviceId }) => deviceId === call.params.deviceId)
  if (!device) throw new Refusal(WRONG_PARAMETER, 'No such device')
  return device
}

/** Id of the user whose account the kit is bound to. */
function ownerOf({ state }: Call, deviceId: unknown): string | undefined {
  return [...state.devices.bound].find(([, list]) => list.some(device => device.deviceId === deviceId))?.[0]
}

/** Only somebody who holds the kit can read the secret that the sign is made of. */
function checkSign({ state, headers, params }: Call): void {
  const secret = state.devices.secrets.get(text(params.triadId))
  const proof = `${text(params.triadId)}${secret}${text(headers.salt)}`
  const sign = createHash('md5').update(proof).digest('hex')
  if (secret === undefined || headers['qorv-device-sign'] !== sign)
    throw new Refusal(WRONG_SIGN, 'The device sign is wrong')
}

export const devices: Capability = {
  operations: {
    // A kit hangs on a cable and never reaches this cloud by itself: the application sees whether it is there.
    'deviceservice/device/list': call => ({ list: devicesOf(call).map(kit => ({ ...kit, online: 0 })) }),

    'deviceservice/device/activations/check/list'(call) {
      const { userId } = signedIn(call)
      const ids = Array.isArray(call.params.ids) ? (call.params.ids as { deviceId: string }[]) : []
      return {
        list: ids.map(id => {
          const owner = ownerOf(call, id.deviceId)
          return { ...id, bound: owner !== undefined, boundMatched: owner === userId }
        }),
      }
    },

    'deviceservice/device/activate'(call) {
      signedIn(call)
      checkSign(call)
      call.state.devices.activated.add(text(call.params.deviceId))
      return { status: 0 }
    },

    'deviceservice/device/bind'(call) {
      const { userId } = signedIn(call)
      checkSign(call)
      const { bound, activated } = call.state.devices
      const deviceId = text(call.params.deviceId)
      if (!activated.has(deviceId)) throw new Refusal(WRONG_PARAMETER, 'The device is not activated')
      const owner = ownerOf(call, deviceId)
      if (owner !== undefined && owner !== userId)
        throw new Refusal(BOUND_TO_ANOTHER_ACCOUNT, 'The device is bound to another account')

      const device: BoundDevice = devicesOf(call).find(other => other.deviceId === deviceId) ?? {
        deviceId,
        deviceSn: text(call.params.deviceSn),
        productId: text(call.params.productId),
        deviceType: 'ipc',
        deviceName: '',
        deviceImage: `${call.origin}/pictures/camera.svg`,
        deviceToken: randomUUID(),
      }
      bound.set(userId, [...devicesOf(call).filter(other => other !== device), device])
      return { deviceToken: device.deviceToken }
    },

    'deviceservice/device/update'(call) {
      ownDevice(call).deviceName = text(call.params.deviceName)
      return {}
    },

    'deviceservice/device/unbind'(call) {
      const device = ownDevice(call)
      const others = devicesOf(call).filter(other => other !== device)
      call.state.devices.bound.set(signedIn(call).userId, others)
      return {}
    },
  },
  content: {
    'GET /pictures/camera.svg'(_call, response) {
      response.writeHead(200, { 'Content-Type': 'image/svg+xml' })
      createReadStream(PICTURE).pipe(response)
    },
  },
}
