/*
 * Plays scripts of timed events through nextConversation and nextDeadline, and compares what a
 * user would see after each step with the lines written beside the script. The clock is only a
 * number handed to the rules, so a script that spans an hour runs at once and gives the same
 * result each time. Each script starts from newConversation; its events go in by order of time,
 * and between two steps the deadlines that fall due are played as well. When the rules ask for a
 * look into the record, that is only noted, since the scripts themselves say when a record
 * arrives. A last test covers a record that was asked for before the newest message came, which
 * the scripts can't express.
 */
import { expect, test } from 'vitest'
import '../../base/cloud/fake-page'
import { readMessage, readMessages, toolCallsOf, type ChatMessage } from './chat-message'
import {
  newConversation,
  nextConversation,
  nextDeadline,
  type Conversation,
  type ConversationEvent,
} from './conversation-rules'
import { readableMessages } from './stored-messages'
import { shownText } from './shown-text'

/**
 * Second 0 of each script, in milliseconds: a step at 17 happens at START + 17_000. Messages take
 * their timestamps from the same scale as the clock given to the rules, so that an answer stamped
 * START + 1500 lies between the steps at 1 and 2.
 */
const START = 1_800_000_000_000

/**
 * Without `more` the message has no timestamp, as in a record that knows no times. What `more`
 * holds is spread last, so it can add a time, a stopReason or the gateway's abort mark, and could
 * even replace the content.
 */
const says = (words: string, more: object = {}) => ({ role: 'assistant', content: words, ...more })
/** A message is made a moment before it is sent. */
const SENT = START - 1
/**
 * Its time is the one that `taken` and the refusals in the scripts give as sentAt, which is how
 * those events name this question. A record that contains it has the same time, too, so the shown
 * question and the stored one can be matched.
 */
const question = { role: 'user', content: 'Hi', timestamp: SENT }
/**
 * The id "c1" is what ties a result to this call. A message that contains a call doesn't end the
 * answer: told as "final", it leaves the talk at "more to come".
 */
const call = { role: 'assistant', content: [{ type: 'toolCall', id: 'c1', name: 'read', arguments: {} }] }
/**
 * Words and a call in one message, with the words first. All steps share the call id "c1", so a
 * result couldn't tell them apart; the scripts that use several steps send none, and their calls
 * keep the "?".
 */
const step = (words: string) => ({ ...call, content: [{ type: 'text', text: words }, ...call.content] })
/**
 * It gets no entry of its own in what is shown, but changes the status of the call with the same
 * id: "read ?" becomes "read completed", or "read error" with isError set.
 */
const result = (more: object = {}) => ({ role: 'toolResult', toolCallId: 'c1', content: 'found', ...more })

/** What the gateway writes down when an answer is stopped. */
const copy = (words: string) => says(words, { openclawAbort: { aborted: true } })

/**
 * Messages go through the same reader as real ones, so that the rules get them in the form they
 * expect. The cast takes the result for a ChatMessage unchecked, so only hand in messages that
 * readMessage can read.
 */
const read = (message: object) => readMessage(message) as ChatMessage
/**
 * The run is "r1" unless another is named, which is the run that `taken` gives to the question.
 * Scripts name "r7" for a run that somebody else began and "r2" for the run of a second question.
 * Without a message the property is left out altogether, as for a run that has just started or
 * ends without words.
 */
const told = (state: string, message?: object, runId = 'r1'): ConversationEvent => ({
  is: 'told',
  state,
  runId,
  ...(message && { message: read(message) }),
})
/**
 * Marked as unstored, as the store's questionOf does, so the rules know that the record may not
 * have it yet. This one object serves many scripts: a rule that changed it in place would carry
 * over from one script into the next.
 */
const sent: ConversationEvent = { is: 'sent', message: { ...read(question), unstored: true } }
/**
 * Binds the question to run "r1". From then on events of another run are kept out: with `taken`
 * before them, the words "Other" of run "r7" never show, and "Mine" of "r1" does.
 */
const taken: ConversationEvent = { is: 'taken', sentAt: SENT, runId: 'r1' }
/** The runtime's record as it is now. `asked` are the messages that were shown when it was asked for. */
const loaded = (...stored: object[]) => ({ is: 'loaded', stored }) as const
/** A question as a record has it that knows no times. */
const asks = (content: string) => ({ role: 'user', content })
/**
 * One millisecond later than `question`, so the two keep their order where both are in a talk. No
 * `taken` for it follows in the scripts, so the run that answers it is learned from the first
 * event told, as with "r2" after "Next".
 */
const sentNext = (words: string): ConversationEvent => ({
  is: 'sent',
  message: { ...read({ ...asks(words), timestamp: START }), unstored: true },
})

/** "awake": the computer has slept since the step before. */
type Script = [seconds: number, ...events: (ConversationEvent | ReturnType<typeof loaded> | 'awake')[]][]

/**
 * Gives "Q Hi" for a question and "A Let me see read ?" for words with a call. Whatever doesn't
 * come from the user counts as "A".
 */
const describeMessage = (message: ChatMessage): string => {
  // A call has no status until its result is known, and the "?" makes that visible in the expected
  // lines.
  const calls = toolCallsOf(message).map(({ name, status = '?' }) => `${name} ${status}`)
  // Empty words are dropped before joining, so that a message with nothing but a call reads "A
  // read ?" with single blanks.
  return [message.role === 'user' ? 'Q' : 'A', shownText(message), ...calls].filter(Boolean).join(' ')
}

/** Plays the script and lets ten minutes pass; answers what is shown after each step, and each look into the record. */
function play(script: Script): string[] {
  // Fresh for each script, so no row of the table depends on the rows before it.
  let talk: Conversation = newConversation
  const seen: string[] = []
  // Does what the store's function of the same name does with the rules, but takes the time as an
  // argument and sets no timer. `pass` plays the part of the timer.
  const happen = (event: ConversationEvent, now: number) => {
    const { conversation, reload } = nextConversation(talk, event, now)
    talk = conversation
    // The parts stand in a fixed order: finished messages, the growing one with "…" behind it, the
    // error in brackets, and the state. Errors are cut to twenty characters, just enough for "No
    // response received". pendingFinal is looked at only while an answer is awaited; otherwise the
    // talk is "free".
    const shown = [
      talk.messages.map(describeMessage).join(' | '),
      talk.streamingMessage && `${describeMessage(talk.streamingMessage)}…`,
      talk.error && `(${talk.error.slice(0, 20)})`,
      talk.sending ? (talk.pendingFinal ? 'more to come' : 'answering') : 'free',
    ]
    // Parts that are empty or undefined vanish, so an awaited answer in a talk without messages is
    // simply "answering".
    const line = shown.filter(Boolean).join(' ')
    // A line is added only when it differs from the one before, whose time is cut off for the
    // comparison. In the script of the stopped answer the record at second 2 changes nothing, so
    // no line for it is expected. A state that comes back after another one is listed again.
    if (seen.at(-1)?.split('s: ')[1] !== line) seen.push(`${(now - START) / 1000}s: ${line}`)
    // Only the looks that passing time brings about are noted. Reloads that the rules ask for
    // after other events aren't part of the expected lines.
    if (reload && event.is === 'time') looks.push((now - START) / 1000)
  }
  // Seconds since START. `happen` names this list further up, which works because it isn't called
  // before the loop below.
  const looks: number[] = []
  // Plays each deadline at its own time and not at the time of the next step, so that an answer is
  // given up at second 90 even if the next step is far later. A deadline exactly at `until` is
  // left for afterwards, so the step's events come first.
  const pass = (until: number) => {
    // The deadline is asked for anew each time, since the event before has moved it. A time event
    // that left it where it was would keep this loop running for ever; with nothing to wait for,
    // the deadline is Infinity and the loop ends.
    while (nextDeadline(talk) < until) happen({ is: 'time' }, nextDeadline(talk))
  }
  // Steps must be in rising order of time. All events of one step happen at the same moment, in
  // the order in which they are written.
  for (const [seconds, ...events] of script) {
    const now = START + seconds * 1000
    // For a sleep the deadlines in between are skipped, as no timer runs then. Only the first
    // event is looked at, so "awake" has to open its step.
    if (events[0] !== 'awake') pass(now)
    for (const event of events) {
      // The overdue timer goes off once, at the time of waking. After an hour of sleep the rules
      // thus see one jump from 0 to 3600: they look into the record at 3600, 3604 and 3608, and
      // give up at 3690, ninety seconds after waking.
      if (event === 'awake') happen({ is: 'time' }, now)
      else if (event.is !== 'loaded' || !('stored' in event)) happen(event, now)
      else {
        // The record is read and then made readable in the same two stages as in the store, so a
        // script holds messages as the runtime stores them.
        const stored = readMessages(event.stored)
        const messages = readableMessages(stored)
        // `asked` is what is shown at this very moment, as if the record had come at once. `last`
        // is taken from the record before it was made readable, as the store does, and is
        // undefined for an empty record.
        happen({ is: 'loaded', messages, asked: talk.messages, last: stored.at(-1) }, now)
      }
    }
  }
  // What happens after the last step belongs to the test, too. A question that gets no answer has
  // its only step at second 0, and that it is given up at 90 shows only because time goes on here.
  pass(START + (script.at(-1)?.[0] ?? 0) * 1000 + 600_000)
  // Three looks are enough to show the rhythm. Before an answer has begun they come at 3, 7 and
  // 11; once it is under way, fifteen seconds after the last sign of it, so a delta at second 3
  // gives 18, 33 and 48. Without looks the line is missing, and the expected lines must not have
  // it.
  return [...seen, ...(looks.length > 0 ? [`looks: ${looks.slice(0, 3).join()}`] : [])]
}

// Each row has a name, a script and the full list of lines. The whole list is compared, so a state
// that flashes up between two events fails the test as much as a wrong end. When a rule changes
// its waiting times, the seconds in the "looks" lines and of the giving up change with it.
test.each<[string, Script, string[]]>([
  [
    'an answer grows and ends',
    [
      [0, sent, taken, told('started')],
      [1, told('delta', says('Hel')), told('delta', says('Hello')), told('final', says('Hello you'))],
    ],
    [
      '0s: Q Hi answering',
      '1s: Q Hi A Hel… answering',
      '1s: Q Hi A Hello… answering',
      '1s: Q Hi | A Hello you free',
    ],
  ],
  [
    'what the runtime says to a question that it doesn’t keep stays with the question',
    [[0, sent, taken, told('final', says('No workspace')), loaded()]],
    ['0s: Q Hi answering', '0s: Q Hi | A No workspace free'],
  ],
  [
    'a tool that fails is marked as failed, and the answer goes on',
    [
      [0, sent, taken, told('delta', call), told('final', call)],
      [1, told('final', result({ isError: true }))],
      [2, told('final', says('No luck'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A read ?… answering',
      '0s: Q Hi | A read ? more to come',
      '1s: Q Hi | A read error more to come',
      '2s: Q Hi | A read error | A No luck free',
    ],
  ],
  [
    'words before a tool’s call aren’t the answer yet',
    [
      [
        0,
        sent,
        taken,
        told('final', { ...call, content: [{ type: 'text', text: 'Let me see' }, ...call.content] }),
      ],
      [1, told('final', says('Yes'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi | A Let me see read ? more to come',
      '1s: Q Hi | A Let me see read ? | A Yes free',
    ],
  ],
  [
    'the beginning of a stopped answer stays, and its late events change nothing',
    [
      [0, sent, taken, told('delta', says('One two'))],
      [1, { is: 'stopped' }, told('delta', says('One two three')), told('aborted')],
      [2, loaded(question)],
    ],
    ['0s: Q Hi answering', '0s: Q Hi A One two… answering', '1s: Q Hi | A One two free', 'looks: 4'],
  ],
  [
    'what the gateway tells again with each event of a run is shown once',
    [
      [0, sent, taken, told('delta', says('Let me'))],
      [1, loaded(question, { ...call, content: [{ type: 'text', text: 'Let me see' }, ...call.content] })],
      [2, told('delta', says('Let me see\n\nOne')), told('final', says('Let me see\n\nOne two'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A Let me… answering',
      '1s: Q Hi | A Let me see read ? more to come',
      '2s: Q Hi | A Let me see read ? A One… more to come',
      '2s: Q Hi | A Let me see read ? | A One two free',
    ],
  ],
  [
    'that is so, too, if the record has got several messages meanwhile, or tells of one before the gateway',
    [
      [0, sent, taken, told('delta', says('One\n\nTwo\n\nThr'))],
      [1, loaded(question, step('One'), step('Two'))],
      [2, loaded(question, step('One'), step('Two'), step('Three'))],
      [3, told('delta', says('One\n\nTwo\n\nThree\n\nFour'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A One\n\nTwo\n\nThr… answering',
      '1s: Q Hi | A One read ? | A Two read ? A Thr… more to come',
      '2s: Q Hi | A One read ? | A Two read ? | A Three read ? more to come',
      '3s: Q Hi | A One read ? | A Two read ? | A Three read ? A Four… more to come',
      'looks: 18,33,48',
    ],
  ],
  [
    'a stopped answer stands once, though the gateway and the agent have both written it down',
    [[0, loaded(copy('One two'), question, says('One two ', { stopReason: 'aborted' }))]],
    ['0s: Q Hi | A One two free'],
  ],
  [
    'the gateway’s copy of a stopped answer repeats nothing that the agent had said before',
    [[0, loaded(question, says('One'), copy('One\n\ntwo'))]],
    ['0s: Q Hi | A One | A two free'],
  ],
  [
    'an answer that broke off stands once, though the record says why',
    [
      [0, sent, taken, told('delta', says('One'))],
      [1, { is: 'told', state: 'error', runId: 'r1', errorMessage: 'quota' }],
      [2, loaded(question, says('⚠️ The model has failed.\n\nOne'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A One… answering',
      '1s: Q Hi | A One (quota) free',
      '2s: Q Hi | A ⚠️ The model has failed.\n\nOne (quota) free',
    ],
  ],
  [
    'a stop that came too late: the answer is complete',
    [
      [0, sent, taken, told('delta', says('One'))],
      [1, { is: 'stopped' }, told('final', says('One two'))],
      [2, loaded(question, says('One two', { timestamp: START + 900 }))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A One… answering',
      '1s: Q Hi | A One free',
      '2s: Q Hi | A One two free',
      'looks: 4',
    ],
  ],
  [
    'after a failure the user can write at once, and an answer that goes on all the same is taken up',
    [
      [0, sent, taken, told('delta', says('One'))],
      [1, { is: 'told', state: 'error', runId: 'r1', errorMessage: 'quota' }],
      [2, told('delta', says('One two')), told('final', says('One two'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A One… answering',
      '1s: Q Hi | A One (quota) free',
      '2s: Q Hi A One two… answering',
      '2s: Q Hi | A One two free',
    ],
  ],
  [
    'the gateway stops in mid-answer',
    [
      [0, sent, taken, told('delta', says('One'))],
      [1, { is: 'interrupted', reason: 'stopped' }],
    ],
    ['0s: Q Hi answering', '0s: Q Hi A One… answering', '1s: Q Hi | A One (stopped) free'],
  ],
  [
    'the notice that the gateway has stopped goes when the record has the whole answer',
    [
      [0, sent, taken, told('delta', says('One'))],
      [1, { is: 'interrupted', reason: 'stopped' }],
      [2, loaded(says('Before', { timestamp: START - 9 }), question)],
      [3, loaded(question, says('One two', { timestamp: START + 1500 }))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A One… answering',
      '1s: Q Hi | A One (stopped) free',
      '2s: A Before | Q Hi | A One (stopped) free',
      '3s: Q Hi | A One two free',
    ],
  ],
  [
    'another error stays',
    [
      [0, sent, taken, { is: 'interrupted', reason: 'stopped' }, { is: 'failed', error: 'full' }],
      [1, loaded(question, says('One', { timestamp: START + 500 }))],
    ],
    ['0s: Q Hi answering', '0s: Q Hi (stopped) free', '0s: Q Hi (full) free', '1s: Q Hi | A One (full) free'],
  ],
  [
    'an answer that is in the record before the gateway tells it stands once',
    [[0, sent, taken, loaded(question, says('One', { timestamp: START })), told('final', says('One'))]],
    ['0s: Q Hi answering', '0s: Q Hi | A One free'],
  ],
  [
    'an answer whose last event got lost is found in the record',
    [
      [0, sent, taken],
      [1, told('delta', says('One'))],
      [17, loaded(question, says('One two', { timestamp: START + 1500 }))],
    ],
    ['0s: Q Hi answering', '1s: Q Hi A One… answering', '17s: Q Hi | A One two free', 'looks: 16'],
  ],
  [
    'reading the record while a tool works doesn’t end the answer',
    [
      [0, sent, taken, told('final', call)],
      [16, loaded(question, { ...call, timestamp: START + 500 })],
      [17, told('final', result()), told('final', says('Done'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi | A read ? more to come',
      '17s: Q Hi | A read completed more to come',
      '17s: Q Hi | A read completed | A Done free',
      'looks: 15',
    ],
  ],
  [
    'a run’s end may be told before its last message',
    [
      [0, sent, taken, told('delta', says('One'))],
      [1, { is: 'over', runId: 'r1' }, told('final', says('One two'))],
    ],
    ['0s: Q Hi answering', '0s: Q Hi A One… answering', '1s: Q Hi | A One free', '1s: Q Hi | A One two free'],
  ],
  [
    'an answer that never begins is given up',
    [[0, sent, taken]],
    ['0s: Q Hi answering', '90s: Q Hi (No response received) free', 'looks: 3,7,11'],
  ],
  [
    'but not one whose first steps only the record shows',
    [
      [0, { is: 'awaited' }],
      [1, loaded(question, { ...call, timestamp: START + 500 })],
      [300, loaded(question, says('Done', { timestamp: START + 299_000 }))],
    ],
    ['0s: answering', '1s: Q Hi | A read ? more to come', '300s: Q Hi | A Done free', 'looks: 16,31,46'],
  ],
  [
    'but after a sleep of the computer the record is read first, and it gets as long again',
    [
      [0, sent, taken],
      [3600, 'awake'],
    ],
    ['0s: Q Hi answering', '3690s: Q Hi (No response received) free', 'looks: 3600,3604,3608'],
  ],
  [
    'so it does after two minutes of sleep',
    [
      [0, sent, taken],
      [120, 'awake'],
    ],
    ['0s: Q Hi answering', '210s: Q Hi (No response received) free', 'looks: 120,124,128'],
  ],
  [
    'a question that the gateway hasn’t confirmed in time may still be answered',
    [
      [0, sent, { is: 'refused', sentAt: SENT, error: 'RPC timeout', mayAnswer: true }],
      [1, told('final', says('Hello'))],
    ],
    ['0s: Q Hi answering', '0s: Q Hi (RPC timeout) answering', '1s: Q Hi | A Hello free'],
  ],
  [
    'a missing confirmation is no error once the answer has begun',
    [
      [
        0,
        sent,
        told('delta', says('Hel')),
        { is: 'refused', sentAt: SENT, error: 'RPC timeout', mayAnswer: true },
      ],
      [1, told('final', says('Hello'))],
    ],
    ['0s: Q Hi answering', '0s: Q Hi A Hel… answering', '1s: Q Hi | A Hello free'],
  ],
  [
    'a question that was refused is no part of the talk',
    [
      [0, sent, { is: 'refused', sentAt: SENT, error: 'no', mayAnswer: false }],
      [1, loaded({ role: 'user', content: 'Old', timestamp: START - 99_999 })],
    ],
    ['0s: Q Hi answering', '0s: (no) free', '1s: Q Old (no) free'],
  ],
  [
    'a run that somebody else has begun is shown, but not a message that is meant for the runtime',
    [[0, told('delta', says('NO'), 'r7'), told('final', says('NO_REPLY'), 'r7')]],
    ['0s: A NO… answering', '0s: free'],
  ],
  [
    'another run of the same talk doesn’t mix with this one',
    [
      [
        0,
        sent,
        taken,
        told('delta', says('Other'), 'r7'),
        told('final', says('Other'), 'r7'),
        told('final', says('Mine')),
      ],
    ],
    ['0s: Q Hi answering', '0s: Q Hi | A Mine free'],
  ],
  [
    'a record without times or with other blanks has the question once, and tells the end of its answer',
    [
      [0, loaded(asks('Hi'), says('Hello'))],
      [1, sentNext('And  now?\n\n\nTell me'), loaded(asks('Hi'), says('Hello'))],
      [2, loaded(asks('Hi'), says('Hello'), asks('And now?\n\nTell me'))],
      [3, loaded(asks('Hi'), says('Hello'), asks('And now?\n\nTell me'), says('Then'))],
    ],
    [
      '0s: Q Hi | A Hello free',
      '1s: Q Hi | A Hello | Q And  now?\n\n\nTell me answering',
      '2s: Q Hi | A Hello | Q And now?\n\nTell me answering',
      '3s: Q Hi | A Hello | Q And now?\n\nTell me | A Then free',
    ],
  ],
  [
    'an earlier question with the same words isn’t the one on its way, though the record knows no times',
    [
      [0, sentNext('Go on'), loaded(asks('Go on'), says('Two'), asks('And?'), says('Three'))],
      [1, loaded(asks('Go on'), says('Two'), asks('And?'), says('Three'), asks('Go on'), says('Four'))],
    ],
    [
      '0s: Q Go on answering',
      '0s: Q Go on | A Two | Q And? | A Three | Q Go on answering',
      '1s: Q Go on | A Two | Q And? | A Three | Q Go on | A Four free',
    ],
  ],
  [
    'a question that is asked again stands once, though the record of a long talk has lost the first one',
    [
      [0, loaded(asks('Go on'), says('One'))],
      [1, sentNext('Go on'), loaded(says('One'), asks('Go on'), says('Two'))],
    ],
    [
      '0s: Q Go on | A One free',
      '1s: Q Go on | A One | Q Go on answering',
      '1s: A One | Q Go on | A Two free',
    ],
  ],
  [
    'a question stands once, though the record knows no times and somebody else has asked after it',
    [
      [0, loaded(asks('Hi'), says('Hello'))],
      [1, sentNext('Next'), loaded(asks('Hi'), says('Hello'), asks('Next'), asks('Other'), says('Two'))],
    ],
    [
      '0s: Q Hi | A Hello free',
      '1s: Q Hi | A Hello | Q Next answering',
      '1s: Q Hi | A Hello | Q Next | Q Other | A Two free',
    ],
  ],
  [
    'the beginning of a stopped answer stays above the next question, though it has no time',
    [
      [0, sent, taken, told('delta', says('One')), { is: 'stopped' }, loaded(question)],
      [1, sentNext('Next'), told('final', says('Two'), 'r2')],
      [2, loaded(question, { ...asks('Next'), timestamp: START }, says('Two', { timestamp: START + 1 }))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A One… answering',
      '0s: Q Hi | A One free',
      '1s: Q Hi | A One | Q Next answering',
      '1s: Q Hi | A One | Q Next | A Two free',
    ],
  ],
  [
    'a run without words is over when its end is told before its empty last event',
    [[0, sent, taken, { is: 'over', runId: 'r1' }, told('final'), told('final', says('')), loaded(question)]],
    ['0s: Q Hi answering', '0s: Q Hi free'],
  ],
  [
    'somebody else’s question is awaited, though the record ends with the answer before, until the same words come again',
    [
      [0, sent, taken, told('final', says('好的。')), told('started', undefined, 'r7')],
      [1, loaded(question, asks('继续'), says('好的。'))],
      [2, loaded(question, asks('继续'), says('好的。'), says('好的。'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi | A 好的。 free',
      '0s: Q Hi | A 好的。 answering',
      '1s: Q Hi | Q 继续 | A 好的。 answering',
      '2s: Q Hi | Q 继续 | A 好的。 | A 好的。 free',
    ],
  ],
  [
    'somebody else’s run that ends without words isn’t awaited for ever, though the record ends as before',
    [
      [0, loaded(question, says('好的。')), told('started'), told('final')],
      [1, loaded(question, says('好的。'))],
    ],
    [
      '0s: Q Hi | A 好的。 free',
      '0s: Q Hi | A 好的。 answering',
      '0s: Q Hi | A 好的。 more to come',
      '1s: Q Hi | A 好的。 free',
    ],
  ],
  [
    'the question after a stopped answer is awaited, though that one’s beginning is stored behind it',
    [
      [0, sent, taken, told('delta', says('好的')), { is: 'stopped' }, sentNext('多少？')],
      [
        1,
        loaded(question, { ...asks('多少？'), timestamp: START }, says('好的，', { timestamp: START + 1 })),
      ],
      [2, told('delta', says('三万'), 'r2'), told('final', says('三万元。'), 'r2')],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A 好的… answering',
      '0s: Q Hi | A 好的 free',
      '0s: Q Hi | A 好的 | Q 多少？ answering',
      '1s: Q Hi | Q 多少？ | A 好的， answering',
      '2s: Q Hi | Q 多少？ | A 好的， A 三万… answering',
      '2s: Q Hi | Q 多少？ | A 好的， | A 三万元。 free',
    ],
  ],
  [
    'an answer that begins like the stopped one before is found in the record, too',
    [
      [0, sent, taken, told('delta', says('好的')), { is: 'stopped' }, sentNext('多少？')],
      [1, told('delta', says('好的，三'), 'r2'), loaded(question, asks('多少？'), says('好的，三万元。'))],
    ],
    [
      '0s: Q Hi answering',
      '0s: Q Hi A 好的… answering',
      '0s: Q Hi | A 好的 free',
      '0s: Q Hi | A 好的 | Q 多少？ answering',
      '1s: Q Hi | A 好的 | Q 多少？ A 好的，三… answering',
      '1s: Q Hi | Q 多少？ | A 好的，三万元。 free',
    ],
  ],
  [
    'so is one with the words of an answer that the record of a long talk has lost',
    [
      [0, loaded(says('好的。'), asks('多少？'), says('三万元。')), sentNext('继续')],
      [1, loaded(asks('多少？'), says('三万元。'), asks('继续'), says('好的。'))],
    ],
    [
      '0s: A 好的。 | Q 多少？ | A 三万元。 free',
      '0s: A 好的。 | Q 多少？ | A 三万元。 | Q 继续 answering',
      '1s: Q 多少？ | A 三万元。 | Q 继续 | A 好的。 free',
    ],
  ],
])('%s', (_, script, expected) => expect(play(script)).toEqual(expected))

// Goes step by step instead of through `play`, which gives the present messages as `asked` and so
// can't have one arrive while the record is on its way.
test('messages that came after the record was asked for stay, and shown messages stay the same objects', () => {
  // Hides the outer `step` within this test. The time stands still at START, and a wish to reload
  // is ignored.
  const step = (talk: Conversation, event: ConversationEvent) =>
    nextConversation(talk, event, START).conversation
  const record = readMessages([question, says('One', { timestamp: START + 1 })])
  // Nothing was shown when this record was asked for, hence the empty `asked`.
  const first = step(newConversation, { is: 'loaded', messages: record, asked: [], last: record.at(-1) })
  // The record is on its way while this answer ends. Nobody has asked here, so run "r1" is taken
  // up as one that somebody else began.
  const final = step(first, told('final', says('Two', { timestamp: START + 2 })))
  // The same record once more, with a newly made answer, so that equal content doesn't already
  // mean the same object.
  const again = readMessages([question, says('One', { timestamp: START + 1 })])
  // `asked` lacks "Two", which tells the rules that it came later. The record doesn't have it
  // either, and that must not count as its removal.
  const after = step(final, { is: 'loaded', messages: again, asked: first.messages, last: again.at(-1) })
  expect(after.messages.map(describeMessage)).toEqual(['Q Hi', 'A One', 'A Two'])
  // Compares the content first, so that a difference in it is reported as such and not merely as
  // another object.
  expect(after.messages.slice(0, 2)).toEqual(first.messages)
  // Here it must be the very same object. The store remembers by object which messages it has
  // searched for missing previews, and would search replaced ones again after each reading of the
  // record.
  for (const [place, message] of first.messages.entries()) expect(after.messages[place]).toBe(message)
})
