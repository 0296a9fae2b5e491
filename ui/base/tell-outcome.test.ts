import { expect, test } from 'vitest'
import { takeToasts } from './cloud/fake-page'
import { removeSessionToken } from './cloud/session-token'
import { tellOutcome } from './tell-outcome'

test('a failure is shown in the user’s language, and not to the next user', async () => {
  const failure = new Error('Error: Gateway not connected')
  expect(await tellOutcome(Promise.reject(failure), 'Deleted')).toBe(false)
  expect(await tellOutcome(Promise.reject(failure), 'Saved', reason => `Not saved: ${reason}`)).toBe(false)
  expect(takeToasts()).toEqual(['Gateway is not running.', 'Not saved: Gateway is not running.'])
  const work = tellOutcome(Promise.reject(failure), 'Deleted')
  removeSessionToken()
  expect(await work).toBe(false)
  expect(takeToasts()).toEqual([])
})
