import { expect, test, vi } from 'vitest'
import { toast } from '../chrome/toast'
import '../cloud/fake-page'
import type { AppUpdate } from './app-update'
import { clearUpdateCache, useUpdateStore } from './update-store'

test('in a full storage the cached meetings make room', () => {
  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new Error('QuotaExceededError')
  })
  useUpdateStore.setState({ status: 'checking' })
  expect(localStorage.getItem('ternwick-update')).toContain('0.0.0')
})

test.each([
  ['Error: ENOSPC: no space left on device, write', 'The disk is full. Free up some space, then try again.'],
  ['The package has the digest 1 instead of 2', undefined],
])('an update that fails with "%s" tells a reason that has words', async (error, words) => {
  const answer = { success: false, error, logPath: '/logs/kelvane.log' }
  const invoke = async (channel: string) => (channel === 'app:request' ? { ok: true, data: answer } : answer)
  Object.assign(window, { bridge: { ipc: { invoke } } })
  const description = () => toast.getToasts().map(shown => 'description' in shown && shown.description)
  const update = { version: '1.3.0', url: 'https://files.test/1', filename: 'Kelvane', size: 1, digest: '1' }
  useUpdateStore.setState({ status: 'available', update: update as AppUpdate })
  await useUpdateStore.getState().downloadUpdate()
  expect(description()).toEqual([[words, 'Log: /logs/kelvane.log'].filter(Boolean).join(' ')])
  useUpdateStore.setState({ status: 'downloaded' })
  useUpdateStore.getState().installUpdate()
  await vi.waitFor(() => expect(description()).toEqual([words]))
})

test('after the cache is cleared, later changes aren’t saved', () => {
  const kept = () => localStorage.getItem('ternwick-update')
  useUpdateStore.setState({ currentVersion: '1.2.0', error: 'not kept' })
  expect(kept()).toBe('{"state":{"currentVersion":"1.2.0"},"version":0}')
  clearUpdateCache()
  useUpdateStore.setState({ status: 'checking' })
  expect(kept()).toBeNull()
})
