import { expect, test } from 'vitest'
import { foundRun, idle, nextWork, viewOf, type Work, type WorkEvent } from './run-rules'

const ask = { operation: 'ask', anchorId: null } as const
const question = { operation: 'ask', anchorId: 'q' } as const
const report = { operation: 'report_generate', anchorId: 'outline' } as const
const running: WorkEvent = { is: 'snapshot', status: 'running' }
const unanswered: WorkEvent = { is: 'snapshotMissed', why: 'unanswered' }
const refused: WorkEvent = { is: 'snapshotMissed', why: 'refused' }
const gone: WorkEvent = { is: 'snapshotMissed', why: 'gone' }
const ended = (status: 'completed' | 'failed' | 'cancelled'): WorkEvent => ({ is: 'ended', status })

/** What happens, and how many seconds after the beginning. */
type Script = [
  seconds: number,
  ...events: (WorkEvent | 'arrived' | 'dropped' | 'stopAsked' | 'stopTaken')[],
][]

const begun: Script = [[0, { is: 'sent', job: ask }, { is: 'begun', runId: 'r', job: question }]]
const open: Script = [...begun, [0, running, 'arrived']]

/** Plays the script and then lets a minute pass; answers what is done, and what the page shows, at each moment. */
function play(script: Script, start: Work = idle): string[] {
  let work = start
  const moments: string[] = []
  const happen = (event: WorkEvent, now: number) => {
    const before = viewOf(work).streamStatus
    const step = nextWork(work, event, now)
    work = step.work
    const { streamStatus } = viewOf(work)
    const seen = [...step.effects, ...(streamStatus === before ? [] : [`"${streamStatus}"`])]
    if (seen.length > 0) moments.push(`${now / 1000}: ${seen.join(', ')}`)
  }
  const pass = (until: number) => {
    while (work.is === 'following' && work.due !== undefined && work.due < until)
      happen({ is: 'time' }, work.due)
  }
  for (const [seconds, ...events] of script) {
    pass(seconds * 1000)
    for (const event of events) happen(typeof event === 'string' ? { is: event } : event, seconds * 1000)
  }
  pass(60_000)
  return moments
}

test.each<[string, Script, string[], Work?]>([
  [
    'a question until its answer is complete',
    [...open, [3, 'arrived'], [5, ended('completed')]],
    ['0: askSnapshot, "connecting"', '0: connect, "connected"', '5: disconnect, reload, "idle"'],
  ],
  [
    'a run that has ended already opens no stream',
    [...begun, [1, { is: 'snapshot', status: 'completed' }]],
    ['0: askSnapshot, "connecting"', '1: disconnect, reload, "idle"'],
  ],
  [
    'a run that isn’t known everywhere yet is followed all the same',
    [...begun, [1, gone]],
    ['0: askSnapshot, "connecting"', '1: connect, "connected"', '31: askSnapshot, "connecting"'],
  ],
  [
    'a stream that breaks is opened again after growing pauses, and the third time the user decides',
    [
      ...open,
      [1, 'dropped'],
      [2, running, 'arrived', 'dropped'],
      [3, running, 'dropped'],
      [4, { is: 'resumeAsked' }],
      [5, running, 'arrived', ended('completed')],
    ],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: disconnect, "reconnecting"',
      '1.3: askSnapshot',
      '2: connect',
      '2: "connected"',
      '2: disconnect, "reconnecting"',
      '2.6: askSnapshot',
      '3: connect',
      '3: disconnect, "interrupted"',
      '4: askSnapshot, "connecting"',
      '5: connect, "connected"',
      '5: disconnect, reload, "idle"',
    ],
  ],
  [
    'a run that ended while its stream was broken is over',
    [...open, [1, 'dropped'], [2, gone]],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: disconnect, "reconnecting"',
      '1.3: askSnapshot',
      '2: disconnect, reload, "idle"',
    ],
  ],
  [
    'a connection that dies without a sign is noticed',
    [...open, [40, unanswered], [80, unanswered], [90, unanswered], [100, unanswered]],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '30: askSnapshot, "connecting"',
      '40: connect, "reconnecting"',
      '70: askSnapshot',
      '80: disconnect',
      '80.3: askSnapshot',
      '90: disconnect',
      '90.6: askSnapshot',
      '100: disconnect, "interrupted"',
    ],
  ],
  [
    'a run goes on though the service doesn’t tell how far it is',
    [
      ...open,
      [31, gone, 'arrived', 'dropped'],
      [32, refused, 'arrived'],
      [72, unanswered, 'arrived'],
      [73, ended('completed')],
    ],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '30: askSnapshot, "connecting"',
      '31: connect, "connected"',
      '31: disconnect, "reconnecting"',
      '31.3: askSnapshot',
      '32: connect',
      '32: "connected"',
      '62: askSnapshot, "connecting"',
      '72: connect, "reconnecting"',
      '72: "connected"',
      '73: disconnect, reload, "idle"',
    ],
  ],
  [
    'a stream that breaks is opened again though the service can’t be asked how far the run is',
    [...open, [1, 'dropped'], [12, unanswered, 'arrived', 'dropped'], [23, unanswered, ended('completed')]],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: disconnect, "reconnecting"',
      '1.3: askSnapshot',
      '12: connect',
      '12: "connected"',
      '12: disconnect, "reconnecting"',
      '12.6: askSnapshot',
      '23: connect',
      '23: disconnect, reload, "idle"',
    ],
  ],
  [
    'a run that is silent for long is followed further',
    [...open, [31, running, 'arrived']],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '30: askSnapshot, "connecting"',
      '31: connect, "connected"',
    ],
  ],
  [
    'without a network the connection counts as lost at once',
    [...open, [1, { is: 'offline' }, unanswered, 'dropped']],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: askSnapshot, "reconnecting"',
      '1: connect',
      '1: disconnect',
      '1.3: askSnapshot',
    ],
  ],
  [
    'if the end of a stopped run gets lost, the service is asked for it',
    [...open, [1, 'stopAsked', 'stopTaken'], [5, { is: 'snapshot', status: 'cancelled' }]],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: cancel',
      '4: askSnapshot, "connecting"',
      '5: disconnect, reload, "idle"',
    ],
  ],
  [
    'a stopped run is over if the service doesn’t tell of it any more',
    [...open, [1, 'stopAsked', 'stopTaken'], [5, refused]],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: cancel',
      '4: askSnapshot, "connecting"',
      '5: disconnect, reload, "idle"',
    ],
  ],
  [
    'a run is over if the service neither stops it nor tells of it',
    [...open, [1, 'stopAsked', { is: 'stopRefused' }], [5, refused]],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: cancel',
      '4: askSnapshot, "connecting"',
      '5: disconnect, reload, "idle"',
    ],
  ],
  [
    'a run that is told to stop after its stream has broken three times isn’t connected again for ever',
    [
      ...open,
      [1, 'dropped', running, 'dropped', running, 'dropped'],
      [2, 'stopAsked', 'stopTaken', running, 'dropped'],
    ],
    [
      '0: askSnapshot, "connecting"',
      '0: connect, "connected"',
      '1: disconnect, "reconnecting"',
      '1: connect',
      '1: disconnect',
      '1: connect',
      '1: disconnect, "interrupted"',
      '2: cancel',
      '2: askSnapshot, "reconnecting"',
      '2: connect',
      '2: disconnect, "interrupted"',
    ],
  ],
  [
    'late events of a run that isn’t followed any more change nothing',
    [...open, [1, { is: 'left' }, 'arrived', 'dropped', ended('completed')]],
    ['0: askSnapshot, "connecting"', '0: connect, "connected"', '1: disconnect, "idle"'],
  ],
  [
    'a run from before a reload waits for its conversation',
    [
      [2, { is: 'reopened' }, { is: 'snapshot', status: 'running', ...report }],
      [3, ended('failed')],
    ],
    ['2: askSnapshot, "connecting"', '2: connect, "connected"', '3: disconnect, reload, "idle"'],
    foundRun('r'),
  ],
  [
    'a run from before a reload is over if the service doesn’t tell of it, but not without a network',
    [
      [2, { is: 'reopened' }, unanswered],
      [3, refused],
    ],
    [
      '2: askSnapshot, "connecting"',
      '2: disconnect, "reconnecting"',
      '2.3: askSnapshot',
      '3: disconnect, reload, "idle"',
    ],
    foundRun('r'),
  ],
  [
    'a run from before a reload, once the service has told of it, is followed like any other',
    [
      [2, { is: 'reopened' }, { is: 'snapshot', status: 'running', operation: 'report_generate' }],
      [33, refused, 'arrived', ended('completed')],
    ],
    [
      '2: askSnapshot, "connecting"',
      '2: connect, "connected"',
      '32: askSnapshot, "connecting"',
      '33: connect, "connected"',
      '33: disconnect, reload, "idle"',
    ],
    foundRun('r'),
  ],
])('%s', (_, script, moments, start) => expect(play(script, start)).toEqual(moments))

test.each<[string, WorkEvent[], Partial<ReturnType<typeof viewOf>>]>([
  ['a question on its way', [{ is: 'sent', job: ask }], { composerSubmitting: true, asking: true }],
  [
    'a question whose stop was asked for',
    [{ is: 'sent', job: ask }, { is: 'stopAsked' }],
    { composerSubmitting: false, asking: false },
  ],
  [
    'a run that the user has to connect again',
    [
      { is: 'begun', runId: 'r', job: question },
      { is: 'snapshot', status: 'interrupted' },
    ],
    { asking: false, activeTaskRunId: 'r', pendingGenerationId: 'q', streamStatus: 'interrupted' },
  ],
  [
    'a failed report, which a retry repeats',
    [{ is: 'begun', runId: 'r', job: report }, ended('failed')],
    { activeTaskRunId: null, activeRunOperation: 'report_generate', pendingGenerationId: 'outline' },
  ],
])('the page is told about %s', (_, events, view) => {
  const work = events.reduce<Work>((before, event) => nextWork(before, event, 0).work, idle)
  expect(viewOf(work)).toMatchObject(view)
})
