/*
 * Plays events through nextTalks, starting from noTalks, and checks which talk is open, which ones
 * are listed and what they are called. The last test makes random events for about 5000 steps and
 * keeps a simple model beside them: where each text belongs, and which texts are taken or gone.
 * After each step the state has to agree with the model, so a new event that moves or drops texts
 * needs a matching change there.
 */
import { expect, test } from 'vitest'
import {
  draftIn,
  firstWords,
  nextTalks,
  noTalks,
  openDraft,
  unlistedTalks,
  type Talks,
  type TalksEvent,
} from './talk-rules'

const MAIN = 'agent:main:main'
const OLD = 'agent:main:session-1'
/**
 * A new talk asked for at 5 gets exactly this key while a talk of the agent "main" is open.
 */
const NEW = 'agent:main:session-5'
const after = (...events: TalksEvent[]) => events.reduce(nextTalks, noTalks)

/** A list that the gateway was asked for at 10. */
const listed = (...keys: string[]): TalksEvent => ({
  is: 'listed',
  sessions: keys.map(key => ({ key })),
  askedAt: 10,
})
const write = (text: string, key = NEW): TalksEvent => ({ is: 'written', key, changes: { text } })
const newAsked: TalksEvent = { is: 'newAsked', now: 5 }
/**
 * The text serves as the id, so a "taken" with the id "Hi" answers the message "Hi". Its time of 6
 * then becomes the talk's last activity, which is before the list was asked for at 10.
 */
const sent = (text: string, sessionKey: string, from = sessionKey): TalksEvent => ({
  is: 'sent',
  from,
  message: { id: text, sessionKey, text, attachments: [], sentAt: 6 },
})

// Where the gateway doesn't list the talk, its list also drops the talk's last activity, since no
// answer is awaited or ended after 10. The label "Hi" remains, and keeps the talk from counting as
// new.
test.each<[string, TalksEvent[], string]>([
  ['the first list opens its first talk', [listed(OLD)], OLD],
  ['a later list changes nothing', [listed(OLD), listed('agent:main:x')], OLD],
  ['a new talk stays open when the first list comes', [newAsked, listed(OLD)], NEW],
  ['so does the talk in which the user has written already', [write('Hi', MAIN), listed(OLD)], MAIN],
  ['another new talk isn’t needed while one is untouched', [newAsked, { is: 'newAsked', now: 7 }], NEW],
  [
    'but it is once something was written',
    [newAsked, write('Hi'), { is: 'newAsked', now: 7 }],
    'agent:main:session-7',
  ],
  [
    'or said',
    [newAsked, sent('Hi', NEW), { is: 'taken', id: 'Hi' }, { is: 'newAsked', now: 7 }],
    'agent:main:session-7',
  ],
  [
    'even if the gateway doesn’t list the talk',
    [newAsked, sent('Hi', NEW), { is: 'taken', id: 'Hi' }, listed(OLD), { is: 'newAsked', now: 7 }],
    'agent:main:session-7',
  ],
  [
    'the talk after a deleted one is the first that remains',
    [newAsked, listed(OLD), { is: 'deleted', key: NEW }],
    OLD,
  ],
])('%s', (_, events, open) => expect(after(...events).currentSessionKey).toBe(open))

test('a new talk is in the list while it is open or something is written in it, which is then its name', () => {
  const empty = after(listed(OLD), newAsked)
  expect(firstWords(nextTalks(empty, write('H')), NEW)).toBe('')
  const leave: TalksEvent = { is: 'opened', key: OLD }
  expect(unlistedTalks(empty)).toEqual([NEW])
  expect(unlistedTalks(nextTalks(empty, leave))).toEqual([])
  const written = nextTalks(nextTalks(empty, write('Hi')), leave)
  expect([unlistedTalks(written), firstWords(written, NEW)]).toEqual([[NEW], 'Hi'])
  const asked = nextTalks(written, sent('Hi', NEW))
  expect([unlistedTalks(asked), firstWords(asked, NEW)]).toEqual([[NEW], 'Hi'])
  const taken = nextTalks(asked, { is: 'taken', id: 'Hi' })
  expect([unlistedTalks(taken), firstWords(taken, NEW)]).toEqual([[NEW], 'Hi'])
  // Undefined rather than empty: the talk is listed, but its first words haven't been read yet.
  expect(firstWords(taken, OLD)).toBeUndefined()
})

test.each([
  ['goes on', { is: 'awaited', from: 1 }, [NEW]],
  ['has ended after the gateway was asked for its list', { is: 'answered', at: 11 }, [NEW]],
  ['had ended before', { is: 'answered', at: 9 }, []],
] as const)(
  'a talk that the gateway doesn’t list is in the history if its answer %s',
  (_, event, expected) => {
    // Opening OLD matters, as the new talk would be in the history anyway while it is open. Its
    // last activity survives the list only if an answer is awaited or ended after 10: 11 does, 9
    // doesn't.
    const asked = after(newAsked, sent('Hi', NEW), { is: 'taken', id: 'Hi' }, { is: 'opened', key: OLD })
    const answered = nextTalks(asked, { ...event, key: NEW })
    expect(unlistedTalks(nextTalks(answered, listed(OLD)))).toEqual(expected)
  },
)

test('a suggestion goes below what was written, once', () => {
  const prompted: TalksEvent = { is: 'prompted', prompt: 'Write a post' }
  expect(openDraft(after(write('For Monday\n', MAIN), prompted, prompted)).text).toBe(
    'For Monday\n\nWrite a post',
  )
})

/** Numbers between 0 and 1 that are the same in each run. */
function randomNumbers(seed: number): () => number {
  let state = seed
  return () => {
    // The remainder is below 2^31, so the result stays below 1 and pick stays within its list.
    // Seed 26 first gives 774121291, about 0.36, which picks the fourth of the ten steps.
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648
    return state / 2_147_483_648
  }
}

test('whatever happens, a text is in its talk’s composer, on its way or taken, until the talk is deleted or the user signs out', () => {
  const random = randomNumbers(26)
  const pick = <T>(list: readonly T[]): T | undefined => list[Math.floor(random() * list.length)]
  const agentsTalks = [MAIN, 'agent:research:main', OLD]
  /** Where each text belongs. */
  const home = new Map<string, string>()
  const taken = new Set<string>()
  const gone = new Set<string>()
  let talks: Talks = noTalks
  const happen = (event: TalksEvent) => (talks = nextTalks(talks, event))
  const talksWithTexts = () => [...new Set([...agentsTalks, ...home.values()])]

  const steps: ((now: number) => void)[] = [
    now => happen({ is: 'newAsked', now }),
    () => happen({ is: 'opened', key: pick(talksWithTexts()) ?? OLD }),
    () => happen(listed(...talksWithTexts().filter(() => random() < 0.5))),
    now => {
      // The brackets keep the mark of step 2 from being found inside that of step 12.
      const text = `<${now}>`
      // The event replaces the draft's whole text, so what was written before has to go along.
      happen(write(`${openDraft(talks).text}${text}`, talks.currentSessionKey))
      home.set(text, talks.currentSessionKey)
    },
    now => {
      const from = talks.currentSessionKey
      const { text } = openDraft(talks)
      if (!text) return
      const sessionKey = random() < 0.3 ? 'agent:research:main' : from
      const message = { id: `${now}`, sessionKey, text, attachments: [], sentAt: now }
      happen({ is: 'sent', from, message })
      // Refused texts return to the composer, so one message may carry the marks of several steps.
      for (const part of text.match(/<\d+>/g) ?? []) home.set(part, sessionKey)
    },
    () => {
      const message = pick(talks.sentMessages)
      const is = pick(['taken', 'late', 'refused', 'refused'] as const)
      if (!message || !is) return
      happen({ is, id: message.id })
      // Late and refused change nothing in the model: the text stays on its way, or returns to the
      // composer of the same talk.
      if (is === 'taken') for (const part of message.text.match(/<\d+>/g) ?? []) taken.add(part)
    },
    now => {
      const message = pick(talks.sentMessages)
      if (!message || random() < 0.7) return
      const sessionKey = `agent:main:session-${now}`
      happen({ is: 'passedOn', message: { ...message, sessionKey } })
      for (const part of message.text.match(/<\d+>/g) ?? []) home.set(part, sessionKey)
    },
    () => {
      if (random() < 0.8) return
      const key = pick(talksWithTexts()) ?? OLD
      happen({ is: 'deleted', key })
      for (const [text, where] of home) if (where === key) gone.add(text)
    },
    () => {
      if (random() < 0.9) return
      // Read before the event, which replaces the state.
      const { currentSessionKey: open } = talks
      const { text: unsent } = openDraft(talks)
      happen({ is: 'agentDeleted', agentId: 'research' })
      for (const [text, where] of home) {
        if (!where.startsWith('agent:research:')) continue
        // What was unsent in the open talk moves to the talk that opens instead. The agent's other
        // texts go with their talks.
        if (where === open && unsent.includes(text)) home.set(text, talks.currentSessionKey)
        else gone.add(text)
      }
    },
    () => {
      if (random() < 0.95) return
      talks = noTalks // the user has signed out
      for (const text of home.keys()) gone.add(text)
    },
  ]
  // The text must be in exactly one place, so a doubled text fails like a lost one. Its talk must
  // also be in the history, or nobody could get back to it.
  const isAt = (text: string, key: string) => {
    const onItsWay = talks.sentMessages.filter(({ sessionKey }) => sessionKey === key)
    const places = [draftIn(talks, key).text, ...onItsWay.map(message => message.text)]
    const isInList = [...talks.sessions.map(session => session.key), ...unlistedTalks(talks)].includes(key)
    return isInList && places.filter(place => place.includes(text)).length === 1
  }
  // Starts at 2, since a talk opened at 1 would get the key OLD. One step for each number keeps
  // new texts, ids and keys distinct.
  for (let now = 2; now < 5000; now++) {
    pick(steps)?.(now)
    // A text is misplaced if it is missing while it still belongs somewhere, or still there after
    // it was taken or deleted.
    const misplaced = [...home].filter(
      ([text, key]) => isAt(text, key) === (taken.has(text) || gone.has(text)),
    )
    // The step's number is compared too, so that a failure shows when it happened.
    expect([now, misplaced]).toEqual([now, []])
    // Finished texts are forgotten only after the check has seen them leave. Both sets keep them
    // for the counts below.
    for (const text of [...taken, ...gone]) home.delete(text)
  }
  // Without these counts, a run in which hardly a text was taken or deleted would pass and prove
  // little.
  expect(taken.size).toBeGreaterThan(50)
  expect(gone.size).toBeGreaterThan(50)
})
