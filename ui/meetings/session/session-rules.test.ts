/*
 * Feeds `nextSession` scripted and random runs of events and compares the effects it answers with
 * the expected ones. Time is just a number passed along, so hours of waiting cost nothing and no
 * timer is mocked. The table tests play a script of seconds and events, letting each deadline fire
 * at its own moment, and compare readable lines such as "1.5: connect". Other tests put all events
 * into one moment and look at the last step alone. The random test checks after each event that a
 * deadline still drives the meeting on. Every step's session must be handed to the next call,
 * since it carries all the state.
 */
import { describe, expect, test } from 'vitest'
import { randomBelow } from '../../base/random-below'
import { cloudErrorMessage } from '../connection/cloud-messages'
import {
  idle,
  interruptionsOf,
  isUplinkHeld,
  nextDeadline,
  nextSession,
  type Effect,
  type Session,
  type SessionEvent,
  type Step,
} from './session-rules'

const meeting = {
  title: 'Weekly',
  mode: 'transcribe_only',
  sourceLang: 'en',
  targetLang: 'zh',
  micId: '',
  speakerDiarization: true,
  sessionId: '',
  deviceSn: 'SN1',
} as const

/**
 * `fields` is spread after `type`, so a `type` among them would win.
 */
const message = (type: string, fields = {}): SessionEvent => ({ is: 'message', message: { type, ...fields } })
/**
 * The blanks around the id are trimmed by `sessionIdOf`; without a usable id the start would fail.
 */
const created = message('session_created', { data: { sessionId: ' 7 ' } })
/**
 * Further fields change the reaction: `retryAfterMs` replaces the growing pause, and `retryable:
 * false` ends the meeting instead of holding the sound.
 */
const busy = (fields = {}) => message('error', { code: 1003, ...fields })
/**
 * `wasOpen` counts only while the session is being created: true leaves 800 ms of grace before the
 * start fails, false fails it at once. A live meeting reconnects in both cases.
 */
const lost: SessionEvent = { is: 'lost', wasOpen: true }
const unreachable: SessionEvent = { is: 'lost', wasOpen: false }
const refused: SessionEvent = { is: 'refused', cause: { code: 2001, message: '' } }

/**
 * A bare name stands for an event of which only `is` matters. The cast in `toEvent` hides missing
 * fields from the compiler, so 'recordingFailed' comes without a cause, and events whose fields
 * are read must be written out.
 */
type Happening = SessionEvent | Exclude<SessionEvent['is'], 'message'>
const toEvent = (event: Happening) => (typeof event === 'string' ? ({ is: event } as SessionEvent) : event)
/** What happens, and how many seconds after the beginning. */
type Script = [seconds: number, ...events: Happening[]][]

/**
 * The deadline for the creation is set by 'creationShown' and kept by 'ordered', so it runs out at
 * 60 s however late the cloud is asked.
 */
const ordered: Script = [[0, 'startAsked', 'creationShown', { is: 'ordered', meeting }, 'opened']]
/**
 * "recording_started" removes the deadline that would otherwise end the meeting 60 s after its
 * session was created.
 */
const recording: Script = [...ordered, [0, created, message('recording_started')]]
const recordingEvents = recording.flatMap(([, ...events]) => events)

/**
 * Notices are quoted to tell them from actions and states. Their `cause` is dropped, so a test
 * about causes has to read the effects themselves.
 */
const describeEffect = (effect: Effect): string =>
  effect.do === 'send' ? effect.action : effect.do === 'tell' ? `"${effect.notice}"` : effect.do

/** What holds for a while, by the words for its beginning and its end. */
const statesOf = (session: Session) => {
  const { busy, cutOff } = interruptionsOf(session)
  // Each key holds two words parted by a slash; `play` shows the first when the state begins and
  // the second when it ends.
  return { 'hold/go on': isUplinkHeld(session), 'busy/not busy': busy, 'cut off/not cut off': cutOff }
}

/** Plays the script and then lets time pass; answers each moment's effects. */
function play(script: Script): string[] {
  let session = idle
  const moments: string[] = []
  const happen = (event: SessionEvent, now: number) => {
    // The states are read before the step, because `session` is replaced by it and only a change
    // is worth a word.
    const before: Record<string, boolean> = statesOf(session)
    const step = nextSession(session, event, now)
    session = step.session
    const changes = Object.entries(statesOf(session)).filter(([state, isOn]) => isOn !== before[state])
    // Effects come first, then changed states, whatever caused them. The order within a line is
    // therefore fixed by this list and says nothing about which came first.
    const seen = [
      ...step.effects.map(describeEffect),
      ...changes.map(([state, isOn]) => state.split('/')[isOn ? 0 : 1]),
    ]
    // An event without visible result leaves no line, so the expected lists are shorter than the
    // scripts. A deadline at 1500 ms is shown as "1.5".
    if (seen.length > 0) moments.push(`${now / 1000}: ${seen.join(', ')}`)
  }
  const pass = (until: number) => {
    // A deadline at exactly `until` is left to the next event, which lets it pass first within the
    // same step. So 'offline' at 1 s makes a reconnection due at 1 s, and the `unreachable` that
    // follows in that moment yields the single line "1: connect, hold". With no deadline left,
    // `nextDeadline` is Infinity and the loop ends.
    while (nextDeadline(session) < until) happen({ is: 'time' }, nextDeadline(session))
  }
  for (const [seconds, ...events] of script) {
    pass(seconds * 1000)
    for (const event of events) happen(toEvent(event), seconds * 1000)
  }
  // Long enough for the timeouts of 60 s to run out. A script that leaves a live meeting
  // reconnecting, with no outage reported, would list a "connect" every 10 s up to here.
  pass(600_000)
  return moments
}

/** The last step, if all this happens in one moment. */
function stepAfter(...events: Happening[]): Step {
  // Effects of earlier events are discarded, but a deadline already due at 0 passes with the
  // following event and adds its effects to that one.
  let step: Step = { session: idle, effects: [] }
  for (const event of events) step = nextSession(step.session, toEvent(event), 0)
  return step
}

// The cloud's answer at 31 s comes before the deadline at 35 s, so the end is told only once.
test('a meeting from the click to its end', () => {
  expect(play([...recording, [30, 'endAsked'], [31, message('recording_stopped')]])).toEqual([
    '0: connect',
    '0: create_session',
    '0: start_recording, showMeeting, "started"',
    '30: stop_recording',
    '31: "ended", disconnect, finish',
  ])
})

// Only the last line is compared; it is undefined if nothing visible happened. The second start at
// 1 s doesn't move the deadline, hence 60 and not 61, whereas 'creationShown' at 5 s gives 65. A
// session created at 10 s gets its own 60 s for the recording to start, which gives 70. "finish"
// appears only where a session id was received.
test.each<[start: string, Script, outcome: string | undefined]>([
  [
    'during another start',
    [...ordered, [1, 'startAsked', 'creationShown', { is: 'ordered', meeting }]],
    '60: "createTimedOut", disconnect',
  ],
  [
    'during a meeting',
    [...recording, [1, 'startAsked', 'creationShown', { is: 'ordered', meeting }]],
    '0: start_recording, showMeeting, "started"',
  ],
  ['that the user gave up', [[0, 'startAsked', 'startGivenUp', { is: 'ordered', meeting }]], undefined],
  [
    'without a way to the cloud',
    [[0, 'startAsked', { is: 'ordered', meeting }, unreachable]],
    '0: "createFailed", disconnect',
  ],
  [
    'that is refused',
    [[0, 'startAsked', { is: 'ordered', meeting }, refused]],
    '0: "refused", "createFailed", disconnect',
  ],
  ['that the cloud hangs up on', [...ordered, [1, lost]], '1.8: "createFailed", disconnect'],
  [
    'that yields no session id',
    [...ordered, [1, message('session_created', { data: {} })]],
    '1: "createFailed", disconnect',
  ],
  [
    'with a full storage',
    [...ordered, [1, message('error', { data: { code: '7001' } })]],
    '1: "storageFull", disconnect',
  ],
  [
    'that hangs before the cloud is asked',
    [
      [0, 'startAsked'],
      [5, 'creationShown'],
    ],
    '65: "createTimedOut"',
  ],
  [
    'that succeeds though the network is said to be gone',
    [...ordered, [1, 'offline'], [2, created, message('recording_started')]],
    '2: start_recording, showMeeting, "started"',
  ],
  ['without an answer', ordered, '60: "createTimedOut", disconnect'],
  [
    'without a recording',
    [...ordered, [10, created]],
    '70: stop_recording, "createTimedOut", disconnect, finish',
  ],
])('a start %s', (_, script, outcome) => expect(play(script).at(-1)).toBe(outcome))

// The pauses between reconnections are 0, then 500 ms, doubled up to 5 s, and start over once the
// connection is bound: failures at 2 s and 3 s lead to attempts at 2.5 s and 4 s, but a loss at 7
// s to one at 7 s. An attempt without any answer is replaced after 10 s. Complaints of a busy
// cloud pause the sound for 500 ms, 1 s, 2 s and 4 s; when a pause ends and the complaints have
// spanned 30 s or more, a new connection is opened, as with those from 1 s to 36 s.
describe('while recording', () => {
  test.each<[string, Script, string[]]>([
    [
      'a lost connection is opened again at once, then after growing pauses, until it is bound',
      [
        [1, lost],
        [2, unreachable],
        [3, unreachable],
        [5, 'opened'],
        [6, message('session_bound')],
        [7, lost],
        [8, 'opened', message('session_bound')],
      ],
      [
        '1: hold',
        '1: connect',
        '2.5: connect',
        '4: connect',
        '5: bind_session',
        '6: start_recording, go on',
        '7: hold',
        '7: connect',
        '8: bind_session',
        '8: start_recording, go on',
      ],
    ],
    [
      'a refused connection is not opened again',
      [
        [1, lost],
        [2, refused],
      ],
      ['1: hold', '1: connect', '2: "refused"'],
    ],
    [
      'a short outage is survived',
      [
        [1, 'offline', unreachable],
        [4, 'online', 'opened', message('session_bound')],
      ],
      [
        '1: connect, hold',
        '1.5: connect',
        '2.5: cut off',
        '4: not cut off',
        '4: connect, bind_session',
        '4: start_recording, go on',
      ],
    ],
    [
      'a network that is said to be gone though the cloud answers is no outage, until the connection goes',
      [
        [1, 'offline'],
        [2, 'opened', message('session_bound')],
        [100, lost],
      ],
      [
        '1: connect, hold',
        '2: bind_session',
        '2: start_recording, go on',
        '100: hold',
        '100: connect',
        '101.5: cut off',
        ...[110, 120, 130, 140, 150].map(second => `${second}: connect`),
        '160: "endedByOutage", disconnect, finish, go on, not cut off',
      ],
    ],
    [
      'a connection that neither opens nor fails is given up for another',
      [
        [1, lost],
        [12, 'opened', message('session_bound')],
      ],
      ['1: hold', '1: connect', '11: connect', '12: bind_session', '12: start_recording, go on'],
    ],
    [
      'a long outage ends the meeting, the network being back or not',
      [
        [1, 'offline'],
        [62, 'online'],
      ],
      [
        '1: connect, hold',
        '2.5: cut off',
        ...[11, 21, 31, 41, 51].map(second => `${second}: connect`),
        '61: "endedByOutage", disconnect, finish, go on, not cut off',
      ],
    ],
    [
      'a busy cloud gets no sound for a while, and more time with each complaint',
      [
        [1, busy()],
        [2, busy()],
        [4, busy({ retryAfterMs: 20_000 })],
      ],
      ['1: hold, busy', '1.5: go on', '2: hold', '3: go on', '4: hold', '9: go on', '19: not busy'],
    ],
    [
      'a busy cloud that leaves the start of a recording undone is asked again, also over a new connection',
      [
        [1, lost],
        [2, 'opened', message('session_bound'), busy()],
        [3, busy()],
        [5, message('recording_started'), busy()],
      ],
      [
        '1: hold',
        '1: connect',
        '2: bind_session',
        '2: start_recording, go on',
        '2: hold, busy',
        '2.5: start_recording, go on',
        '3: hold',
        '4: start_recording, go on',
        '5: hold',
        '7: go on',
        '17: not busy',
      ],
    ],
    [
      'a cloud that stays busy gets a new connection',
      [
        [1, busy()],
        [10, busy()],
        [19, busy()],
        [28, busy()],
        [36, busy({ retryAfterMs: 500 })],
        [37, 'opened', message('session_bound')],
      ],
      [
        '1: hold, busy',
        '1.5: go on',
        '10: hold',
        '11: go on',
        '19: hold',
        '21: go on',
        '28: hold',
        '32: go on',
        '36: hold',
        '36.5: connect',
        '37: bind_session',
        '37: start_recording, go on',
        '47: not busy',
      ],
    ],
    [
      'a busy cloud that wants no retry ends it',
      [[1, busy({ retryable: false })]],
      ['1: "cloudError", disconnect, finish'],
    ],
    [
      'a session that is gone ends it',
      [[1, message('error', { code: 3001 })]],
      ['1: "sessionGone", disconnect, finish'],
    ],
    [
      'the cloud may end it',
      [[1, message('session_ended', { message: 'maintenance' })]],
      ['1: "endedByCloud", disconnect, finish'],
    ],
    ['an unknown message changes nothing', [[1, message('pong')]], []],
    [
      'the end of the live lines ends it',
      [[1, { is: 'linesEnded', message: { type: 'session_ended' } }]],
      ['1: stop_recording', '6: "endedByCloud", disconnect, finish'],
    ],
    [
      'no sound ends it',
      [[1, 'recordingFailed']],
      ['1: stop_recording, "recordingFailed", disconnect, finish'],
    ],
    [
      'the loss of the kit ends it, once',
      [[1, 'kitLost', 'kitLost']],
      ['1: stop_recording, "deviceOffline", disconnect, finish'],
    ],
    [
      'whoever has ended it may pull out the kit at once',
      [
        [1, 'endAsked', 'kitLost'],
        [2, message('recording_stopped')],
      ],
      ['1: stop_recording', '2: "ended", disconnect, finish'],
    ],
    [
      'nobody waits for a silent cloud',
      [[1, 'endAsked', 'endAsked']],
      ['1: stop_recording', '6: "ended", disconnect, finish'],
    ],
    [
      'an end asked for during an outage is immediate',
      [
        [1, 'offline'],
        [2, 'endAsked'],
      ],
      ['1: connect, hold', '2: "ended", disconnect, finish, go on'],
    ],
    [
      'nothing starts anew after the end was asked for',
      [
        [1, 'endAsked'],
        [2, busy(), message('session_bound'), message('error', { code: 4001 })],
      ],
      ['1: stop_recording', '6: "ended", disconnect, finish'],
    ],
  ])('%s', (_, script, expected) => {
    // The three lines of `recording` are cut off, so scripts here should begin after 0 s and list
    // only what they cause themselves.
    expect(play([...recording, ...script]).slice(3)).toEqual(expected)
  })
})

test.each([
  ['the lines', { message: 'Maintenance' }, {}, 'Maintenance'],
  ['the lines, more exactly,', { message: 'Maintenance' }, { message: 'Stopped' }, 'Maintenance'],
  ['the recording', {}, { data: { message: 'Maintenance' } }, 'Maintenance'],
  ['neither connection', {}, {}, ''],
])('the reason that the cloud gives to %s is told', (_, ofLines, ofRecording, reason) => {
  // The lines end first, so their message becomes the last word. The reply to "stop_recording"
  // replaces it only if the lines gave no reason.
  const events: SessionEvent[] = [
    { is: 'linesEnded', message: { type: 'session_ended', ...ofLines } },
    message('recording_stopped', ofRecording),
  ]
  const { effects } = stepAfter(...recordingEvents, ...events)
  // Effects other than notices become false, which `toContain` never takes for a reason, since it
  // compares strictly.
  expect(effects.map(effect => effect.do === 'tell' && cloudErrorMessage(effect.cause))).toContain(reason)
})

/**
 * Messages also come at the wrong time, such as a second "session_created" in a live meeting.
 * `NEWS` lists them twice for an open connection to make a loss rare: one draw in 18, counting the
 * seven events of `any`.
 */
const said = [created, message('connected'), message('session_bound'), message('recording_started'), busy()]
/** What the connection to the cloud can tell in each of its states. */
const NEWS = {
  none: [],
  opening: [{ is: 'opened' }, { is: 'opened' }, refused, unreachable],
  open: [...said, ...said, lost],
  bound: [...said, lost, refused],
  lost: [],
  refused: [],
} satisfies Record<string, SessionEvent[]>

/**
 * Stuck means that no deadline would move the meeting on if nothing else happened.
 */
function isStuck(session: Session): boolean {
  if (session.phase === 'creating') return session.due.create === undefined
  // A refused connection isn't opened again by design, so it needs no deadline.
  if (session.phase !== 'live' || session.connection === 'refused') return false
  // While bound, a pending end by outage would cut off a meeting whose sound arrives. In the other
  // states, even "open", a reconnection must be due, or a cloud that never binds would be waited
  // for without end.
  return session.connection === 'bound'
    ? session.due.outageEnd !== undefined
    : session.due.reopen === undefined
}

test('in whatever order things happen, no meeting is stuck, and none ends while its sound arrives', () => {
  const random = randomBelow(27)
  const stuck: string[] = []
  const any = ['offline', 'online', 'networkChanged', 'time', 'time', 'startAsked', 'endAsked'] as const
  for (let order = 0; order < 2000; order++) {
    let session = nextSession(idle, { is: 'startAsked' }, 0).session
    session = nextSession(session, { is: 'ordered', meeting }, 0).session
    const history: string[] = []
    // The product is zero whenever one factor is, so several events can fall into the same moment.
    for (let now = 0; history.length < 25; now += random(3) * random(8000)) {
      // Idle and starting sessions have no connection, so only the events of `any` can reach them.
      const connection = 'connection' in session ? session.connection : 'none'
      const events: SessionEvent[] = [...NEWS[connection], ...any.map(is => ({ is }))]
      const event = events[random(events.length)] ?? lost
      history.push(`${now}: ${event.is === 'message' ? event.message.type : event.is}`)
      session = nextSession(session, event, now).session
      // Due deadlines must pass before the check. Right after 'offline' the connection is still
      // bound with an end by outage pending, and only the reconnection due at the same moment
      // resolves that.
      while (nextDeadline(session) <= now) session = nextSession(session, { is: 'time' }, now).session

      // The whole history up to this event is kept, so a failure shows the order and times that
      // led to it.
      if (isStuck(session)) stuck.push(history.join())
    }
  }
  expect(stuck).toEqual([])
})

// With 'offline' at 0, the reconnection and the end by outage at 60 s both pass before 'online' is
// looked at, which then finds no meeting. In the second case the next attempt is counted from the
// waking moment; counted from the old deadline, a day would yield over 8000 connections.
test.each<[circumstance: string, before: Happening, now: Happening, effects: string[]]>([
  [
    'what was due comes before what happens now',
    'offline',
    'online',
    ['connect', '"endedByOutage"', 'disconnect', 'finish'],
  ],
  ['one new connection is enough', 'networkChanged', 'time', ['connect']],
])('after a day of sleep, %s', (_, before, now, expected) => {
  const { session } = stepAfter(...recordingEvents, before)
  const { effects } = nextSession(session, toEvent(now), 86_400_000)
  expect(effects.map(describeEffect)).toEqual(expected)
})
