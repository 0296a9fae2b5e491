import { callCloudService, unwrapCloudGatewayPayload, type CloudGatewayResponse } from './cloud'
import { serialNumberOf, type CloudDevice } from './device-store'
import { cachedDeviceToken, decodeDeviceToken } from './device-tokens'
import { sessionNumber } from './session-token'

const SERVICE = 'vaskos://halvik-deviceservice/api/'

interface DeviceTriad {
  productId: string
  deviceId: string
  triadId: string
}

/** The kit's proof, made afresh for each call; the secret itself is never sent. */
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

/** Counts the changes of the account's kits: a list that was asked for before one is out of date. */
let changes = 0
async function changing<Reply>(request: Promise<Reply>): Promise<Reply> {
  try {
    return await request
  } finally {
    changes++ // a request that fails may have changed the kit all the same
  }
}

/** The running listing. Another user gets one of their own, and so does whoever has changed a kit meanwhile. */
let listing: { session: number; changes: number; result: Promise<DeviceList> } | undefined

/** The kits bound to the account. */
export const deviceService = {
  /** Callers at the same time share one request. */
  deviceList(): Promise<DeviceList> {
    const session = sessionNumber()
    if (listing?.session === session && listing.changes === changes) return listing.result
    const own = { session, changes, result: listDevices(session) }
    listing = own
    const free = () => {
      if (listing === own) listing = undefined
    }
    own.result.then(free, free)
    return own.result
  },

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
    return unwrapCloudGatewayPayload(reply)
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
    return unwrapCloudGatewayPayload(reply)
  },

  async updateDevice(params: { deviceId: string; deviceName: string }): Promise<unknown> {
    const headers = { 'device-id': params.deviceId }
    const update = callCloudService(`${SERVICE}device/update`, params, { headers })
    return unwrapCloudGatewayPayload(await changing(update))
  },
}

type ListedDevice = CloudDevice & { device_token?: string; token?: string; deviceAuthToken?: string }

async function listDevices(session: number): Promise<DeviceList> {
  const changesBefore = changes
  const payload = unwrapCloudGatewayPayload(
    await callCloudService<{ list?: ListedDevice[] }>(`${SERVICE}device/list`),
  )
  // Another user's kits must not reach whoever signed in since.
  if (session !== sessionNumber()) throw new DOMException('The session has ended', 'AbortError')
  if (changes !== changesBefore) return deviceService.deviceList()
  return { ...payload, list: (payload.list ?? []).map(withPlainToken) }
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
  return statuses.find(status => typeof status === 'number' && Number.isFinite(status) && status !== 0) ?? 0
}
