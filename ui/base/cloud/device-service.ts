import { fieldsOf, listOf, number, text, type Read } from '../read-record'
import { renewableSignal } from '../renewable-signal'
import {
  callCloudService,
  unwrapCloudGatewayPayload,
  type CloudGatewayResponse,
  type CloudPostOptions,
} from './cloud'
import { serialNumberOf, type CloudDevice } from './device-store'
import { cachedDeviceToken, decodeDeviceToken } from './device-tokens'
import { sharedInSession } from './shared-in-session'

const SERVICE = 'vaskos://halvik-deviceservice/api/'

interface DeviceTriad {
  productId: string
  deviceId: string
  triadId: string
}

/** Signs a request with the kit's secret, anew for each call; the secret itself is never sent. */
type SignDevice = (triadId: string, secret: string) => { salt: string; sign: string }

const signOnPage: SignDevice = (triadId, secret) => window.usbxu.generateDeviceSign(triadId, secret)

function signingHeaders(device: DeviceTriad & { secret: string }, signDevice: SignDevice) {
  const { salt, sign } = signDevice(device.triadId, device.secret)
  return {
    'qorv-triad-id': device.triadId,
    'qorv-product-id': device.productId,
    'qorv-device-sign': sign,
    salt,
  }
}

type Payload = Record<string, unknown> & { status?: number }
export interface DeviceList {
  list: CloudDevice[]
}

/** Aborted by each change of the account's kits: a list that was asked for before is out of date. */
const kits = renewableSignal()
async function changing<Reply>(request: Promise<Reply>): Promise<Reply> {
  try {
    return await request
  } finally {
    kits.renew() // a request that fails may have changed the kit all the same
  }
}

/** The kits bound to the account. */
export const deviceService = {
  deviceList: sharedInSession(listDevices),

  async checkActivationList(ids: DeviceTriad[]): Promise<{ list: unknown[] }> {
    const payload = unwrapCloudGatewayPayload(
      await callCloudService<{ list?: unknown[] }>(
        `${SERVICE}device/activations/check/list`,
        { ids },
        { showError: false },
      ),
    )
    return { list: payload.list ?? [] }
  },

  /** The caller reads the payload's `status`: anything but 0 is a failed pairing. */
  async activateTriple(device: DeviceTriad & { secret: string }, signDevice = signOnPage): Promise<Payload> {
    const { productId, deviceId, triadId } = device
    const reply = await callCloudService<Payload>(
      `${SERVICE}device/activate`,
      { productId, deviceId, triadId },
      { headers: signingHeaders(device, signDevice), skipBusinessErrorCheck: true, showError: false },
    )
    const payload = unwrapCloudGatewayPayload(reply)
    return { ...payload, status: number(payload.status) }
  },

  async bindDevice(
    device: DeviceTriad & { deviceSn: string; secret: string },
    signDevice = signOnPage,
  ): Promise<{ deviceToken: string }> {
    const { productId, deviceId, triadId, deviceSn } = device
    const reply = await changing(
      callCloudService<Payload>(
        `${SERVICE}device/bind`,
        { productId, deviceId, triadId, deviceSn },
        { headers: signingHeaders(device, signDevice), showError: false },
      ),
    )
    return { deviceToken: tokenOfBinding(unwrapCloudGatewayPayload(reply)) }
  },

  /** Offered by the cloud; no page calls it. */
  async checkDeviceToken(params: Record<string, unknown>): Promise<unknown> {
    return unwrapCloudGatewayPayload(await callCloudService(`${SERVICE}client/check-device-token`, params))
  },

  async unbindDevice(device: { deviceId: string; productId: string; deviceSn: string }): Promise<Payload> {
    const { deviceId, productId, deviceSn } = device
    const reply = await changing(
      callCloudService<Payload>(
        `${SERVICE}device/unbind`,
        { deviceId, productId, deviceSn },
        { headers: { 'device-id': deviceId }, showError: false, skipBusinessErrorCheck: true },
      ),
    )
    const businessStatus = failingStatus(reply)
    if (businessStatus) throw Object.assign(new Error('unbind failed'), { businessStatus })
    // A success needs no result, but it has a status: the sign-in page of a hotel's network has none.
    if (number(reply.status) !== 0) throw new Error('响应格式错误')
    return reply.data?.resources?.[0]?.payload ?? {}
  },

  async updateDevice(params: { deviceId: string; deviceName: string }): Promise<unknown> {
    const headers = { 'device-id': params.deviceId }
    const update = callCloudService(`${SERVICE}device/update`, params, { headers })
    return unwrapCloudGatewayPayload(await changing(update))
  },
}

type ListedDevice = CloudDevice & { device_token?: string; token?: string; deviceAuthToken?: string }

const readFields = fieldsOf<ListedDevice>({
  deviceId: text,
  deviceSn: text,
  productId: text,
  model: text,
  deviceName: text,
  online: number,
  deviceImage: text,
  iconUrl: text,
  deviceToken: text,
  status: fieldsOf({ state: number }),
  device_token: text,
  token: text,
  deviceAuthToken: text,
})
/** A kit without an id and a serial number can't be recognised, and is left out. */
const readDevice: Read<ListedDevice> = value => {
  const { deviceId, ...device } = readFields(value) ?? {}
  const id = deviceId ?? device.deviceSn
  return id === undefined ? undefined : { ...device, deviceId: id }
}
const readDevices = listOf(readDevice)

async function listDevices(options: CloudPostOptions & { signal: AbortSignal }): Promise<DeviceList> {
  const unchanged = kits.current()
  const signal = AbortSignal.any([options.signal, unchanged])
  try {
    const reply = await callCloudService<{ list?: unknown }>(`${SERVICE}device/list`, undefined, {
      ...options,
      signal,
    })
    const { list } = unwrapCloudGatewayPayload(reply)
    // An account without kits may have no list. Anything else in its place says nothing about them.
    const devices = readDevices(list ?? [])
    if (!devices) throw new Error('响应格式错误')
    return { list: devices.map(withPlainToken) }
  } catch (error) {
    if (unchanged.aborted && !options.signal.aborted) return listDevices(options)
    throw error
  }
}

function withPlainToken(device: ListedDevice): CloudDevice {
  const key = serialNumberOf(device)
  if (!key) return device
  const listed = device.deviceToken || device.device_token || device.token || device.deviceAuthToken
  const deviceToken = decodeDeviceToken(listed) || cachedDeviceToken(key)
  return deviceToken && deviceToken !== device.deviceToken ? { ...device, deviceToken } : device
}

const firstText = (record: Payload, names: string[]) =>
  names
    .map(name => record[name])
    .find((value): value is string => typeof value === 'string' && !!value.trim())

function tokenOfBinding(payload: Payload): string {
  const { data } = payload
  const inside = typeof data === 'object' && data !== null ? (data as Payload) : {}
  const token =
    firstText(payload, ['deviceToken', 'device_token', 'token', 'deviceAuthToken']) ??
    firstText(inside, ['deviceToken', 'device_token', 'token'])
  return token?.trim() ?? ''
}

/** The operation's own status counts before the envelope's; 0 means neither failed. */
function failingStatus(reply: CloudGatewayResponse<Payload>): number {
  const statuses = [reply.data?.resources?.[0]?.payload?.status, reply.status]
  return statuses.map(number).find(status => status) ?? 0
}
