import { expect, test, vi } from 'vitest'
import { fakePage } from '../base/cloud/fake-page'
import { useAuthStore } from '../base/cloud/auth-store'
import { MEETING_CACHE_KEY } from '../base/page-storage'
import { FIRST_PATH, prefetchFirstScreen } from './pages'

test('the data of an account that was deleted while the application was closed goes at the first refusal', async () => {
  const page = fakePage(() => ({ status: 401 }))
  Object.assign(window, { addEventListener: () => undefined })
  useAuthStore.getState().login({ email: 'ada@kelvane.test', name: 'ada' }, 'token-ada')
  useAuthStore.setState({ deletion: { is: 'unanswered', at: Date.now(), hasLived: false } })
  page.storage.set(MEETING_CACHE_KEY, 'what she said')
  await prefetchFirstScreen(FIRST_PATH, true)
  await vi.waitFor(() => expect(useAuthStore.getState().deletion.is).toBe('done'))
  expect(page.storage.get(MEETING_CACHE_KEY)).toBeUndefined()
})
