import { expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { clearUpdateCache, useUpdateStore } from './update-store'

test('in a full storage the cached meetings make room', () => {
  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new Error('QuotaExceededError')
  })
  useUpdateStore.setState({ status: 'checking' })
  expect(localStorage.getItem('ternwick-update')).toContain('0.0.0')
})

test('after the cache is cleared, later changes aren’t saved', () => {
  const kept = () => localStorage.getItem('ternwick-update')
  useUpdateStore.setState({ currentVersion: '1.2.0', error: 'not kept' })
  expect(kept()).toBe('{"state":{"currentVersion":"1.2.0"},"version":0}')
  clearUpdateCache()
  useUpdateStore.setState({ status: 'checking' })
  expect(kept()).toBeNull()
})
