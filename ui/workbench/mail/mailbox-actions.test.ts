/*
 * Runs the mailbox actions against the real store and a faked service, and looks at what the user
 * gets: the store's state and the toasts. Each test sets `answer` before it acts. The last test
 * holds an answer back, to show that a result arriving after a change of mailbox or session leaves
 * no trace.
 */
import type { MailConfigUpdate } from '#contract/mail-assistant'
import { afterEach, expect, test, vi } from 'vitest'
import { fakeService, takeToasts } from '../../base/cloud/fake-page'
import { runSignedOut } from '../../base/cloud/session-steps'
import { removeSessionToken } from '../../base/cloud/session-token'
import { useMailAssistantStore } from './mail-assistant-store'
import { saveMailbox, checkSavedMailbox } from './mailbox-actions'

/** What the service process answers to a path; a promise answers later. */
let answer: (path: string) => unknown
// Looks up `answer` anew for each request, so a test can replace it midway. Paths arrive
// shortened, such as `test-imap`.
fakeService(({ path }) => answer(path.replace('/api/mail-assistant/', '')))

const store = () => useMailAssistantStore.getState()
const update = { provider: 'qq', config: {} } as MailConfigUpdate
const saved = { success: true, configured: true, provider: 'qq', config: {} }

// The store is shared by the tests. Signing out runs its `forget` step, which restores the initial
// state.
afterEach(() => {
  takeToasts()
  runSignedOut()
})

test('a failed save shows its reason, and the settings loaded before stay', async () => {
  answer = () => saved
  await saveMailbox(update)
  // For a save, `success: false` makes the request reject, so `configStatus` is never overwritten.
  // The toast shows the reason without its "Error: ".
  answer = () => ({ success: false, error: 'Error: disk full' })
  expect(await saveMailbox(update)).toBeUndefined()
  expect(store()).toMatchObject({ configStatus: saved, saving: false })
  expect(takeToasts()).toEqual(['Mailbox settings saved', 'disk full'])
})

test('the results of the checks stay until other settings are saved', async () => {
  // For a check, `success: false` is a result like any other: it is stored, and leads to the
  // warning instead of an error toast.
  answer = path =>
    path === 'test-imap'
      ? { success: true, message: 'ok' }
      : { success: false, message: 'SMTP 测试失败', error: 'Error: wrong password' }
  await checkSavedMailbox()
  expect(store()).toMatchObject({ lastImapTest: { success: true }, lastSmtpTest: { success: false } })
  expect(takeToasts()).toEqual(['Saved, but not everything works yet. See the results below.'])
  answer = () => saved
  await saveMailbox(update)
  expect(store()).toMatchObject({ lastImapTest: undefined, lastSmtpTest: undefined })
})

test.each([
  ['the mailbox has been changed', () => saveMailbox(update)],
  [
    'somebody else signs in',
    async () => {
      removeSessionToken()
      runSignedOut()
    },
  ],
])('a check whose result comes after %s shows nothing', async (_moment, change) => {
  // Replaced once the check's request arrives; calling it then delivers the held-back answer.
  let finish = (_result: unknown) => {}
  answer = path => (path === 'config' ? saved : new Promise(resolve => (finish = resolve)))
  const checking = checkSavedMailbox()
  await vi.waitFor(() => expect(store().testingImap).toBe(true))
  await change()
  // Saving shows a toast of its own, which must not be counted below.
  takeToasts()
  finish({ success: false, message: 'late' })
  await checking
  // The late answer makes `testImap` reject, so the check of the SMTP server, which would come
  // next, isn't started.
  expect(store()).toMatchObject({ testingImap: false, lastImapTest: undefined, testingSmtp: false })
  expect(takeToasts()).toEqual([])
})
