import { beforeEach, expect, test, vi } from 'vitest'
import { fakePage } from './fake-page'

const ada = { email: 'ada@kelvane.test', name: 'ada' }
const adaAgain = { ...ada, email: 'Ada@Kelvane.test' }
const ben = { email: 'ben@kelvane.test', name: 'ben' }

beforeEach(() => void fakePage())

const signOut = async () => {
  const { useAuthStore } = await import('./auth-store')
  await useAuthStore.getState().logout({ skipServerLogout: true })
}
const signIn = async (user: typeof ada) => {
  const { useAuthStore } = await import('./auth-store')
  useAuthStore.getState().login(user, `token of ${user.name}`)
}
const deletionOf = async (user: typeof ada) => {
  const { runAccountDeleted } = await import('./session-steps')
  runAccountDeleted(user)
}
const written = async () => (await import('./own-records')).ownRecords.getItem('draft')

test.each([
  { name: 'the login expires', happens: signOut, isThere: true },
  { name: 'the same user is back', happens: () => signIn(adaAgain), isThere: true },
  { name: 'somebody else signs in', happens: () => signIn(ben), isThere: false },
  {
    name: 'the first user is back after somebody else',
    happens: () => signIn(ben).then(signOut),
    isThere: false,
  },
  { name: 'the account is deleted', happens: () => deletionOf(adaAgain), isThere: false },
  { name: 'somebody else’s account is deleted', happens: () => deletionOf(ben), isThere: true },
])('what a user has begun, after $name', async ({ happens, isThere }) => {
  for (const isReloaded of [false, true]) {
    vi.resetModules()
    await signIn(ada)
    const { ownRecords, whenOwnRecordsGo } = await import('./own-records')
    let isForgotten = false
    whenOwnRecordsGo(() => (isForgotten = true))
    ownRecords.setItem('draft', 'half a question')
    await signOut()
    if (isReloaded) {
      vi.resetModules()
      await import('./own-records')
    }
    await happens()
    expect(await written()).toBe(isThere ? 'half a question' : null)
    await signOut()
    await signIn(ada)
    expect(await written()).toBe(isThere ? 'half a question' : null)
    expect(isForgotten).toBe(!isReloaded && !isThere)
  }
})

test.each(['{', 'null', '{"records":7}'])('a damaged record, %s, stops nothing', async damaged => {
  sessionStorage.setItem('ternwick-own-records', damaged)
  vi.resetModules()
  expect(await written()).toBeNull()
})

test('a full storage takes nothing from the user before the next reload', async () => {
  vi.resetModules()
  await signIn(ada)
  const full = vi.spyOn(sessionStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  const { ownRecords } = await import('./own-records')
  ownRecords.setItem('draft', 'half a question')
  full.mockRestore()
  await signOut()
  await signIn(ada)
  expect(await written()).toBe('half a question')
})
