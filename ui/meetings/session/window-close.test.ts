import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import '../../base/cloud/fake-page'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { askBeforeExit } from '../../base/dialogs/ask-before-exit'
import { runSignedOut } from '../../base/cloud/session-steps'
import { isSignOutDue, noteSignOut } from '../../base/cloud/session-token'
import {
  cancelExit,
  endMeetingAndExit,
  exitAfter,
  requestWindowClose,
  useMeetingExitDialogStore,
  waitForLiveMeetingEnd,
} from './window-close'

const invoke = vi.fn<(channel: string) => Promise<void>>(async () => {})
const setMeeting = (sessionId: string | null) =>
  useLiveMeetingStore.getState().setLiveMeeting(sessionId === null ? null : ({ sessionId } as LiveMeeting))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('window', Object.assign(new EventTarget(), { bridge: { ipc: { invoke } } }))
  invoke.mockClear()
  cancelExit()
})
afterEach(() => {
  setMeeting(null)
  vi.useRealTimers()
})

test.each([
  ['no meeting', false, null],
  ['a meeting that is still being created', false, ' '],
  ['a meeting that is being recorded', true, 'session-1'],
])('with %s the close button asks first: %s', (_name, asks, sessionId) => {
  setMeeting(sessionId)
  requestWindowClose()
  expect(useMeetingExitDialogStore.getState().open).toBe(asks)
  expect(invoke.mock.calls.map(([channel]) => channel)).toEqual(asks ? [] : ['window:close'])
})

test('an update that is to be installed waits for the answer, for the end of the meeting and for its last work, whatever else is asked for', async () => {
  const install = vi.fn<() => void>()
  setMeeting('session-1')
  askBeforeExit(install)
  expect(useMeetingExitDialogStore.getState().open).toBe(true)
  requestWindowClose()
  void endMeetingAndExit()
  requestWindowClose()
  await vi.advanceTimersByTimeAsync(1000)
  expect(install).not.toHaveBeenCalled()
  setMeeting(null)
  void exitAfter(new Promise(done => setTimeout(done, 1000)))
  requestWindowClose()
  await vi.advanceTimersByTimeAsync(999)
  expect(install).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(install).toHaveBeenCalled()
  expect(invoke).not.toHaveBeenCalled()
})

test('when the meeting ends while the question stands, the window stays, but an update is installed after the last work', async () => {
  const install = vi.fn<() => void>()
  for (const ask of [requestWindowClose, () => askBeforeExit(install)]) {
    setMeeting('session-1')
    ask()
    setMeeting(null)
    void exitAfter(new Promise(done => setTimeout(done, 1000)))
    expect(useMeetingExitDialogStore.getState().open).toBe(false)
    await vi.advanceTimersByTimeAsync(999)
    expect(install).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
  }
  expect(invoke).not.toHaveBeenCalled()
  expect(install).toHaveBeenCalledOnce()
})

test('an update isn’t installed when the meeting ends because the application is quit', async () => {
  const install = vi.fn<() => void>()
  setMeeting('session-1')
  askBeforeExit(install)
  setMeeting(null)
  vi.clearAllTimers() // as with the page
  await vi.advanceTimersByTimeAsync(0)
  expect(install).not.toHaveBeenCalled()
})

test('when the session ends with the meeting, its question goes, but a confirmed exit still happens', async () => {
  const install = vi.fn<() => void>()
  for (const answer of [() => undefined, endMeetingAndExit]) {
    setMeeting('session-1')
    askBeforeExit(install)
    void answer()
    runSignedOut()
    setMeeting(null)
    await vi.advanceTimersByTimeAsync(0)
    expect(useMeetingExitDialogStore.getState().open).toBe(false)
    expect(install).toHaveBeenCalledTimes(answer === endMeetingAndExit ? 1 : 0)
  }
})

test('a cancelled sign-out isn’t due at the next start', () => {
  noteSignOut()
  expect(isSignOutDue()).toBe(true)
  cancelExit()
  expect(isSignOutDue()).toBe(false)
})

test('after a meeting a sign-out waits for its last work, and the window closes at once', async () => {
  const signOut = vi.fn<() => void>()
  void exitAfter(new Promise(done => setTimeout(done, 1000)))
  askBeforeExit(signOut)
  requestWindowClose()
  expect(invoke).toHaveBeenCalledWith('window:close')
  await vi.advanceTimersByTimeAsync(999)
  expect(signOut).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(signOut).toHaveBeenCalledOnce()

  void exitAfter(new Promise(() => undefined))
  askBeforeExit(signOut)
  window.dispatchEvent(new Event('pagehide')) // the application is quit
  await vi.advanceTimersByTimeAsync(0)
  expect(signOut).toHaveBeenCalledTimes(2)
})

test('waits for the end of the meeting, but not for ever', async () => {
  const settled = vi.fn<() => void>()
  setMeeting('session-1')
  void waitForLiveMeetingEnd().then(settled)
  await vi.advanceTimersByTimeAsync(7999)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(settled).toHaveBeenCalled()

  const ended = waitForLiveMeetingEnd()
  setMeeting(null)
  await ended
  expect(vi.getTimerCount()).toBe(0)
})
