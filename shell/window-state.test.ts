/*
 * Runs a window's state and a report through `stateAfterReport`, then passes the old state and the
 * expected one to `eventOfChange`. A hidden window reported as minimised must stay hidden and
 * yield no event.
 */
import { expect, test } from 'vitest'
import { eventOfChange, stateAfterReport, type WindowState } from './window-state'

type Reported = Parameters<typeof stateAfterReport>[1]

test.each<[state: WindowState, reported: Reported, after: WindowState, event: string | undefined]>([
  ['normal', 'minimized', 'minimized', 'minimize'],
  ['minimized', 'maximized', 'maximized', 'restore'],
  ['maximized', 'normal', 'normal', 'unmaximize'],
  ['hidden', 'minimized', 'hidden', undefined],
  ['hidden', 'normal', 'normal', 'show'],
])('a window that was %s and is reported as %s is %s', (state, reported, after, event) => {
  expect(stateAfterReport(state, reported)).toBe(after)
  expect(eventOfChange(state, after)).toBe(event)
})
