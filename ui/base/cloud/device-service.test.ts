import { beforeEach, expect, test, vi } from 'vitest'
import { fakePage, operationReply, takeToasts } from './fake-page'
import { useAuthStore } from './auth-store'
import { deviceService } from './device-service'
import { syncDeviceTokenToStore, useDeviceStore, type StoreDevice } from './device-store'
import { decodeDeviceToken, resolveDeviceToken, saveSessionDeviceToken } from './device-tokens'

let page = fakePage()
beforeEach(() => {
  page = fakePage()
  takeToasts()
})

const device = (id: string): StoreDevice => ({
  id,
  name: id,
  type: 'ipc',
  activity: 'active',
  bindStatus: 'bound',
  lastSeen: '',
  deviceSn: id,
  deviceToken: '',
  productId: 'p1',
  triadId: 't1',
})
const triad = { productId: 'p1', triadId: 't1', deviceId: 'KVC20', deviceSn: 'KVC20', secret: 'never sent' }

test('the selection stays with its kit, else goes to the first one', () => {
  const { setDevices, setSelectedDeviceId } = useDeviceStore.getState()
  const selected = () => useDeviceStore.getState().selectedDeviceId
  setDevices([device('a'), device('b')])
  setSelectedDeviceId('b')
  setDevices([device('c'), device('b')])
  expect(selected()).toBe('b')
  setDevices([device('c')])
  expect(selected()).toBe('c')
  setDevices([])
  expect(selected()).toBeNull()
})

test('the devices follow the cloud’s list, and keep what only the page knows of them', () => {
  const { setDevices, setBoundList } = useDeviceStore.getState()
  setDevices([device('gone'), { ...device('KVC20'), deviceToken: 'secret' }])
  setBoundList([{ deviceId: 'KVC20', deviceName: 'Room Oslo' }, { deviceId: 'new' }])
  expect(useDeviceStore.getState()).toMatchObject({
    boundListState: 'there',
    selectedDeviceId: 'KVC20',
    devices: [{ id: 'KVC20', name: 'Room Oslo', deviceToken: 'secret', triadId: 't1' }, { id: 'new' }],
  })
})

test.each([
  ['the Base64 of a text', btoa('kelvane-device-token'), 'kelvane-device-token'],
  ['too short to be Base64', 'abcdefg', 'abcdefg'],
  ['Base64 of no text', btoa('\u0001\u0002 binary'), btoa('\u0001\u0002 binary')],
])('a token that is %s', (_name, token, plain) => expect(decodeDeviceToken(token)).toBe(plain))

test('binding a kit signs the request, never sends the secret and finds a nested token', async () => {
  const signDevice = (id: string, secret: string) => ({ salt: '1', sign: `${id}+${secret.length}` })
  page.cloud = () => operationReply({ data: { token: ' device-token ' } })
  expect(await deviceService.bindDevice(triad, signDevice)).toEqual({ deviceToken: 'device-token' })
  expect(page.requests[0]?.headers).toMatchObject({
    'qorv-device-sign': 't1+10',
    'qorv-triad-id': 't1',
    salt: '1',
  })
  expect(JSON.stringify(page.requests)).not.toContain(triad.secret)

  page.cloud = () => operationReply({ status: '0' }) // some servers send it as text
  expect(await deviceService.activateTriple(triad, signDevice)).toEqual({ status: 0 })
})

test.each([10000, '10000'])(
  'a failed unbinding gives its code %o to the caller and shows no toast',
  async status => {
    page.cloud = () => operationReply({ status })
    await expect(deviceService.unbindDevice(triad)).rejects.toMatchObject({
      message: 'unbind failed',
      businessStatus: 10000,
    })
    expect(takeToasts()).toEqual([])
  },
)

test('a kit is unbound though the cloud answers without a result, but not by another page', async () => {
  page.cloud = () => ({ body: { status: 0, data: { resources: [] } } })
  await expect(deviceService.unbindDevice(triad)).resolves.toEqual({})
  page.cloud = () => ({ body: '<h1>Welcome to our hotel</h1>', headers: {} })
  await expect(deviceService.unbindDevice(triad)).rejects.toThrow('响应格式错误')
})

test('a list that was asked for before a kit was unbound never shows it again', async () => {
  let sendOldList = () => {}
  page.cloud = () =>
    new Promise(resolve => (sendOldList = () => resolve(operationReply({ list: [{ deviceId: 'KVC20' }] }))))
  const before = deviceService.deviceList()
  await vi.waitFor(() => expect(page.requests).toHaveLength(1))
  page.cloud = () => operationReply({ list: [] })
  await deviceService.unbindDevice(triad)
  const after = deviceService.deviceList()
  sendOldList()
  expect(await Promise.all([before, after])).toEqual([{ list: [] }, { list: [] }])
})

test('a kit’s token is known until the user signs out', async () => {
  useAuthStore.getState().login({ email: 'ada@kelvane.test', name: 'ada' }, 'token-ada')
  useDeviceStore.getState().setDevices([device('KVC20')])
  saveSessionDeviceToken({ deviceId: 'KVC20', deviceToken: 'secret' })
  expect(syncDeviceTokenToStore({ deviceId: ' KVC20 ' })).toBe('secret')
  expect(useDeviceStore.getState().devices[0]?.deviceToken).toBe('secret')
  await useAuthStore.getState().logout({ skipServerLogout: true })
  expect(resolveDeviceToken({ deviceId: 'KVC20' })).toBe('')
  expect(useDeviceStore.getState()).toMatchObject({ devices: [], liveUsbSn: null, boundListState: 'loading' })
})
