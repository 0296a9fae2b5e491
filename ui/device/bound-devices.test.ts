import { beforeEach, expect, test, vi } from 'vitest'
import { fakePage, operationReply, takeToasts, type RelayedReply } from '../base/cloud/fake-page'
import { useAuthStore } from '../base/cloud/auth-store'
import { useDeviceStore } from '../base/cloud/device-store'
import { bindDevice, refreshBoundList, renameDevice, unbindDevice } from './bound-devices'

const signIn = (name: string) => useAuthStore.getState().login({ email: `${name}@kelvane.test`, name }, name)
const kits = () => useDeviceStore.getState()

let page = fakePage()
beforeEach(() => {
  page = fakePage()
  Object.assign(window, { usbxu: { generateDeviceSign: () => ({ salt: '', sign: '' }) } })
  void useAuthStore.getState().logout({ skipServerLogout: true })
  signIn('ada')
})

test('a list that can’t be loaded counts as failed, not as empty, and an earlier list stays', async () => {
  vi.useFakeTimers()
  const refresh = async (reply: RelayedReply) => {
    page.cloud = () => reply
    const done = refreshBoundList()
    await vi.runAllTimersAsync()
    await done
  }
  for (const failure of [{ status: 503 }, operationReply({ list: 'busy' })]) {
    useDeviceStore.setState({ boundList: [], boundListState: 'loading' })
    await refresh(failure)
    expect(kits().boundListState).toBe('failed')
    await refresh(operationReply({ list: [{ deviceId: 'KVC20' }] }))
    await refresh(failure)
    expect(kits()).toMatchObject({ boundListState: 'there', boundList: [{ deviceId: 'KVC20' }] })
  }
  for (const none of [{ list: [] }, { list: null }, {}]) {
    kits().setBoundList([{ deviceId: 'KVC20' }])
    await refresh(operationReply(none))
    expect(kits().boundList).toEqual([])
  }
  vi.useRealTimers()
})

test('a kit that was bound for the last user doesn’t reach the next one', async () => {
  let answer!: (reply: RelayedReply) => void
  page.cloud = () => new Promise(resolve => (answer = resolve))
  const binding = bindDevice({ deviceSn: 'KVC20', productId: 'p1', triadId: 't1', secret: 's' })
  await vi.waitFor(() => expect(page.requests).toHaveLength(1))
  void useAuthStore.getState().logout({ skipServerLogout: true })
  signIn('ben')
  answer(operationReply({ token: 'device-token' }))
  expect(await binding).toBe('device-token')
  expect(kits()).toMatchObject({ boundList: [], boundListState: 'loading' })
})

test.each([
  ['renaming', () => renameDevice({ deviceId: 'KVC20' }, 'Oslo')],
  ['unbinding', () => unbindDevice({ deviceId: 'KVC20' })],
])('a late failure of %s a kit isn’t shown to the next user', async (_name, act) => {
  let fail!: (reply: RelayedReply) => void
  page.cloud = () => new Promise(resolve => (fail = resolve))
  const acting = act()
  await vi.waitFor(() => expect(page.requests).toHaveLength(1))
  void useAuthStore.getState().logout({ skipServerLogout: true })
  signIn('ben')
  takeToasts()
  fail({ status: 502 })
  await acting
  expect(takeToasts()).toEqual([])
})

test.each([
  [
    'renaming',
    () => renameDevice({ deviceId: 'KVC20' }, 'Oslo'),
    [{ deviceId: 'KVC20', deviceName: 'Oslo' }],
  ],
  ['unbinding', () => unbindDevice({ deviceId: 'KVC20' }), []],
])('the list shows what %s a kit has done though its answer was lost', async (_name, act, list) => {
  page.cloud = ({ body }) => (body?.includes('device/list') ? operationReply({ list }) : { status: 502 })
  kits().setBoundList([{ deviceId: 'KVC20' }])
  await act()
  await vi.waitFor(() => expect(kits().boundList).toEqual(list))
})
