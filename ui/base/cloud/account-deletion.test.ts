import { expect, test } from 'vitest'
import {
  afterProfile,
  afterRequest,
  afterTokenRefusal,
  askedAt,
  DELETION_TIMEOUT_MS,
  restoredDeletion,
  storedDeletion,
} from './account-deletion'

const SECOND = 1000
const MINUTE = 60 * SECOND
const DAY = 24 * 60 * MINUTE
const WEEK = 7 * DAY
const ASKED_AT = Date.UTC(2027, 0)
/** Every ten seconds for four minutes after the request, and then hours and a week later. */
const MOMENTS = [...Array.from({ length: 24 }, (_, index) => (index + 1) * 10 * SECOND), DAY - MINUTE, WEEK]
const LIVES = 3000

/** The same choices at each run. */
let seed = 7
function draw<T>(...choices: T[]): T {
  seed = (seed * 48_271) % 2_147_483_647
  return choices[seed % choices.length] as T
}

/** Asks for the deletion of an account and lets things happen. Answers the story if its user is told a wrong end. */
function play(): string[] | undefined {
  const goneAt = draw(10 * SECOND, 50 * SECOND, Infinity)
  const expiresAt = draw(70 * SECOND, 3 * MINUTE, WEEK)
  const requestEndsAt = draw(10 * SECOND, 50 * SECOND, DELETION_TIMEOUT_MS)
  const isAnswered = draw(true, false)
  const story = [`gone at ${goneAt}, expired at ${expiresAt}`]
  let deletion = askedAt(ASKED_AT)
  let isOpen = true
  let opensAt = 0
  let wasClosed = false
  let hasLived = false

  for (const now of MOMENTS) {
    const isGone = now >= goneAt
    const wasOpen: boolean = isOpen
    if (wasOpen && draw(true, false, false, false)) opensAt = draw(now + 20 * SECOND, DAY - MINUTE, WEEK)
    isOpen = now >= opensAt
    wasClosed ||= !isOpen
    if (!isOpen) continue
    if (!wasOpen) deletion = restoredDeletion({ ...storedDeletion(deletion) }, false)

    const hasEnded = deletion.is === 'asked' && now >= requestEndsAt
    if (hasEnded) deletion = afterRequest(deletion, ASKED_AT, isGone && isAnswered ? 'done' : 'unanswered')
    if (deletion.is === 'done') return undefined
    const isCheck = deletion.is === 'unanswered' && now === DELETION_TIMEOUT_MS
    if (wasOpen && !hasEnded && !isCheck && draw(true, false)) continue

    const isRefused = isGone || now >= expiresAt
    story.push(`${now}: ${isRefused ? 'refused' : 'loaded'} while ${JSON.stringify(deletion)}`)
    deletion = (isRefused ? afterTokenRefusal : afterProfile)(deletion, ASKED_AT + now)
    hasLived ||= !isRefused
    if (!isRefused) continue
    // Whoever closes the application may miss the moment in which the truth could be learned.
    const isOver = now > (hasLived ? 2 * MINUTE : DAY)
    const canKnow = !wasClosed || (isGone ? !hasLived && !isOver : isOver)
    return canKnow && isGone !== (deletion.is === 'done') ? story : undefined
  }
  return undefined
}

test('whatever gets lost, an account that lives isn’t called deleted, nor a deleted one expired', () => {
  expect(Array.from({ length: LIVES }, play).find(Boolean)).toBeUndefined()
})

test('a late answer to the last user’s request leaves the next one’s alone', () => {
  const own = askedAt(ASKED_AT + MINUTE)
  expect(afterRequest(own, ASKED_AT, 'done')).toEqual(own)
})
