/*
 * Checks the stored copy of the update store: which part of the state is written to localStorage,
 * and that clearing it outlasts later state changes.
 */
import { expect, test } from 'vitest'
import '../cloud/fake-page'
import { clearUpdateCache, useUpdateStore } from './update-store'

test('the kept version stays away once it is cleared, whatever changes afterwards', () => {
  const kept = () => localStorage.getItem('ternwick-update')
  useUpdateStore.setState({ currentVersion: '1.2.0', error: 'not kept' })
  expect(kept()).toBe('{"state":{"currentVersion":"1.2.0"},"version":0}')
  clearUpdateCache()
  useUpdateStore.setState({ status: 'checking' })
  expect(kept()).toBeNull()
})
