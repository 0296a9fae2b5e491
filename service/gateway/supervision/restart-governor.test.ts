/*
 * Sends a series of restart requests through the governor, handing the history from one answer to
 * the next, and checks each answer: "ok", or the reason with the seconds left to wait.
 */
import { expect, test } from 'vitest'
import { decideRestart, noRestarts, recordRestart } from './restart-governor'

const noon = Date.UTC(2026, 0, 1, 12)

/** Asks for a restart at each of these seconds after noon. An allowed restart takes no time. */
function ask(...seconds: number[]): string[] {
  let history = noRestarts
  return seconds.map(second => {
    const now = noon + second * 1000
    const answer = decideRestart(history, now)
    history = answer.history
    if (!answer.decision.allow) return `${answer.decision.reason} ${answer.decision.retryAfterMs / 1000}`
    history = { ...recordRestart(history, now), runningSince: now }
    return 'ok'
  })
}

test('the pause between restarts grows, and after four restarts the next is refused', () => {
  expect(ask(0, 1, 5, 15, 35, 75, 100, 675)).toEqual([
    'ok',
    'cooldown_active 4',
    'ok',
    'ok',
    'ok',
    'budget_exceeded 600',
    'circuit_open 575',
    'ok',
  ])
})

test('after two minutes of running the pause is short again', () => {
  // At 125 the gateway has run for 120 seconds since the restart at 5, so the count begins anew.
  // That restart makes the pause 5 seconds, and 4 have passed at 129.
  expect(ask(0, 5, 125, 129)).toEqual(['ok', 'ok', 'ok', 'cooldown_active 1'])
})
