import { Refusal, signedIn, text, type Call, type Capability } from './capability'

/** A meeting kit bound to an account, as the cloud lists it. */
export interface BoundDevice {
  deviceId: string
  deviceSn: string
  productId: string
  deviceType: 'ipc'
  deviceName: string
  online: 0 | 1
  deviceToken: string
}

export interface DeviceState {
  /** By user id. */
  bound: Map<string, BoundDevice[]>
}

export const freshDevices = (): DeviceState => ({ bound: new Map() })

const devicesOf = (call: Call): BoundDevice[] => call.state.devices.bound.get(signedIn(call).userId) ?? []

export const devices: Capability = {
  operations: {
    'deviceservice/device/list': call => ({ list: devicesOf(call) }),
    'deviceservice/device/update'(call) {
      const device = devicesOf(call).find(({ deviceId }) => deviceId === call.params.deviceId)
      if (!device) throw new Refusal(20001, 'No such device')
      device.deviceName = text(call.params.deviceName)
      return {}
    },
  },
}
