/*
 * Tests the supervision rules against a simulated gateway with a clock of its own, so that hours
 * pass at once. A test makes things happen in a World, which hands them to `nextSupervision`,
 * notes the visible effects and carries out the returned effects by planning later events. `pass`
 * then delivers those events and the supervision's own deadlines in order of time. Most
 * expectations compare the noted lines, in which a state in capitals is a status that was told and
 * a word in small letters is another effect.
 */
import { expect, test } from 'vitest'
import { nextDeadline, nextSupervision, type SupervisionEvent } from './supervision'
import { stopped, type Effect, type Supervision } from './turn'

type Happening =
  | 'start'
  | 'stop'
  | 'restart'
  | 'change'
  | 'soon'
  | 'reload'
  | 'crash'
  | 'cut'
  | SupervisionEvent

const START_MS = 3000
/**
 * Longer than a stop, so that a start can be asked for when the stop is over but the overtaken
 * start is still winding up.
 */
const WIND_UP_MS = 7000
const STOP_MS = 500

/** A small world around the rules: starts, stops and windings-up take their time, and every launch may crash. */
class World {
  now = Date.UTC(2026, 0, 1, 12)
  /**
   * Must stand after `now`, because fields are initialized in the order in which they are written.
   */
  readonly #begun = this.now
  supervision: Supervision = stopped(18789)
  /** The effects that could be seen, as "seconds: effects". */
  readonly seen: string[] = []
  /**
   * Read when a start is carried out, so a change affects later starts and not the one under way.
   * The same holds for the two flags below.
   */
  crashing = false
  /** The doctor reports a repaired configuration at every start. */
  repaired = false
  hopeless = false
  windUpMs = WIND_UP_MS
  /**
   * True from the connection until a crash or a stop; a gateway that is still starting doesn't
   * count.
   */
  hasProcess = false
  /**
   * Events on their way. `start` marks the outcome of a start, which an abandoned start has to
   * replace.
   */
  #coming: { at: number; event: SupervisionEvent; start?: boolean }[] = []

  do(happening: Happening): void {
    if (typeof happening === 'object') return this.happen(happening)
    switch (happening) {
      case 'start':
        return this.happen({ is: 'startAsked' })
      case 'stop':
        return this.happen({ is: 'stopAsked' })
      case 'restart':
        return this.happen({ is: 'restartAsked', persistent: false })
      case 'change':
        return this.happen({ is: 'restartAsked', persistent: true })
      case 'soon':
        return this.happen({ is: 'restartAskedSoon', delayMs: 2000 })
      case 'reload':
        return this.happen({ is: 'reloadAsked' })
      case 'crash':
        // Without a connected process there is nothing to crash, so the request is dropped.
        // Crashes during a start come from `crashing` instead.
        if (!this.hasProcess) return
        this.hasProcess = false
        this.happen({ is: 'exited' })
        // A crash shows itself twice, as an exit and as a lost connection. The exit already ends
        // the running state, so the second event must not count as another loss.
        return this.happen({ is: 'disconnected' })
      // The connection is lost while the process lives on, so no exit is reported.
      case 'cut':
        return this.happen({ is: 'disconnected' })
    }
  }

  /** Lets time pass, with all that happens meanwhile. */
  pass(seconds: number): this {
    const until = this.now + seconds * 1000
    for (;;) {
      // Sorting keeps the order of events with equal times. A start that crashes relies on this:
      // its exit must arrive before its failure.
      this.#coming.sort((a, b) => a.at - b.at)
      const [next] = this.#coming
      const deadline = nextDeadline(this.supervision)
      // What is due exactly at the end still happens. With a start at 0, `pass(3)` therefore
      // includes the connection.
      if (Math.min(next?.at ?? Infinity, deadline) > until) break
      // At equal times the event goes before the deadline. Both are looked up anew in each round,
      // because handling one may plan or cancel others.
      if (next && next.at <= deadline) {
        this.now = next.at
        this.#coming.shift()
        this.happen(next.event)
      } else {
        this.now = deadline
        // The supervision removes the deadlines that have passed when it gets this event;
        // otherwise the loop would never get beyond them.
        this.happen({ is: 'time' })
      }
    }
    this.now = until
    return this
  }

  happen(event: SupervisionEvent): void {
    // Set before the effects are carried out: a waiting restart can answer the connection with a
    // stop, which has to have the last word on this field.
    if (event.is === 'connected') this.hasProcess = true
    const { supervision, effects } = nextSupervision(this.supervision, event, this.now)
    this.supervision = supervision
    const visible = effects.filter(({ do: name }) => name !== 'log' && name !== 'measure')
    if (visible.length > 0)
      this.seen.push(`${(this.now - this.#begun) / 1000}: ${visible.map(describe).join(', ')}`)
    // Carrying out an effect only plans events and never handles one, so the effects of one event
    // are finished before the next event begins.
    for (const effect of effects) this.#carryOut(effect)
  }

  #carryOut(effect: Effect): void {
    const startEnds = (ms: number, ...events: SupervisionEvent[]) => {
      // Replaces the outcome that was planned. A start at 0 would connect at 3; when it is
      // abandoned at 1, that event goes and a failure comes at 8 instead. A planned "stopped" has
      // no mark and stays.
      this.#coming = this.#coming.filter(({ start }) => !start)
      for (const event of events) this.#coming.push({ at: this.now + ms, event, start: true })
    }
    if (effect.do === 'start') {
      // The supervision must wait for the outcome of one start, even an overtaken one, before it
      // asks for the next.
      if (this.#coming.some(({ start }) => start)) throw new Error('Two starts at a time')
      const failed = { is: 'startFailed', error: new Error('boom'), hopeless: this.hopeless } as const
      // A hopeless start fails without an exit. In the other failing cases the exit comes first,
      // which marks the start as crashed and so lets the supervision plan a reconnect.
      if (this.hopeless) startEnds(0, failed)
      else if (this.repaired) startEnds(START_MS, { is: 'exited' }, { is: 'repaired' }, failed)
      else if (this.crashing) startEnds(START_MS, { is: 'exited' }, failed)
      else startEnds(START_MS, { is: 'connected', pid: 7 })
    } else if (effect.do === 'abandonStart') {
      startEnds(this.windUpMs, { is: 'startFailed', error: new Error('overtaken'), hopeless: false })
    } else if (effect.do === 'stop') {
      // The process is gone at once, though the news of it takes half a second. A crash during the
      // stop therefore does nothing.
      this.hasProcess = false
      this.#coming.push({ at: this.now + STOP_MS, event: { is: 'stopped' } })
    }
  }
}

function describe(effect: Effect): string {
  if (effect.do === 'tell') return effect.status.state.toUpperCase()
  if (effect.do === 'answer') return effect.error ? 'fail' : 'answer'
  return effect.do
}

/** Lets things happen at the given seconds, then ten minutes pass, and returns what could be seen. */
function play(...script: [seconds: number, ...happenings: Happening[]][]): string[] {
  const world = new World()
  let passed = 0
  for (const [seconds, ...happenings] of script) {
    // The script gives seconds since the beginning, not pauses, so they must not decrease.
    // Happenings of one step follow each other with no time between them.
    world.pass(seconds - passed)
    passed = seconds
    for (const happening of happenings) world.do(happening)
  }
  return world.pass(600).seen
}

test('a gateway is started, lost, brought back and stopped', () => {
  expect(play([0, 'start'], [10, 'crash'], [20, 'cut'], [30, 'stop'])).toEqual([
    '0: STARTING, start',
    '3: RUNNING, answer',
    '10: STOPPED, RECONNECTING',
    '11: STARTING, start',
    '14: RUNNING, answer',
    '20: STOPPED, RECONNECTING',
    '21: STARTING, start',
    '24: RUNNING, answer',
    '30: answer, stop',
    '30.5: STOPPED',
  ])
})

// The repaired case shows that a repair doesn't bring endless attempts: it sets the number in the
// status to 0, but leaves the supervision's own count alone.
test.each([
  ['is', false],
  ['is, though its configuration has been repaired,', true],
])('a gateway that crashes at every launch %s given up after ten attempts', (_, repaired) => {
  const world = new World()
  Object.assign(world, { crashing: true, repaired })
  world.do('start')
  world.pass(3600)
  // Finds just the lines with a start effect, since the state "STARTING" is in capitals.
  const starts = world.seen.filter(line => line.includes('start')).map(line => Number(line.split(':')[0]))
  // Because of the slice, `index` points at the previous start. Starts at 0 and 4 give 4 - 0 - 3 =
  // 1 second of waiting after the failure.
  const pauses = starts.slice(1).map((start, index) => start - (starts[index] ?? 0) - START_MS / 1000)
  expect(pauses).toEqual([1, 2, 4, 8, 16, 30, 30, 30, 30, 30])
  expect(world.supervision.status).toEqual({
    state: 'error',
    port: 18789,
    error: 'Failed to reconnect after maximum attempts',
    reconnectAttempts: 10,
  })

  Object.assign(world, { crashing: false, repaired: false })
  // A start that somebody asks for sets the count back to 0, so the gateway gets its full number
  // of attempts again.
  world.do('start')
  expect(world.pass(5).supervision).toMatchObject({ status: { state: 'running' }, reconnectAttempts: 0 })
  expect(world.supervision.status.error).toBeUndefined()
})

test.each([
  [5, 'error'],
  [60, 'running'],
])('a gateway that has crashed %i seconds after each of its last dozen launches: %s', (seconds, state) => {
  const world = new World()
  world.do('start')
  // The time runs from one crash to the next, so with 5 seconds the first gateway connects at 3
  // and is lost at 5. A crash that meets no process is skipped, so fewer than twelve may count.
  for (let crash = 0; crash < 12; crash++) {
    world.pass(seconds)
    world.do('crash')
  }
  expect(world.pass(60).supervision.status.state).toBe(state)
})

test('a start that can only fail is not repeated', () => {
  const world = new World()
  world.hopeless = true
  for (const ask of ['start', 'change', 'change'] as const) {
    world.do(ask)
    world.pass(60)
  }
  // One start for each request and none in between, because a hopeless failure plans no reconnect.
  expect(world.seen.filter(line => line.includes('start'))).toHaveLength(3)
  expect(world.supervision.status).toMatchObject({ state: 'error', error: 'Error: boom' })
})

// Each row has a name, a script and the lines that must be seen. The pause between restarts
// explains some times: a restart is recorded when the gateway is connected again, at 13.5, and the
// first one calls for 5 seconds of rest. A change at 14 is thus refused and tried again at 18.5.
test.each<[string, Parameters<typeof play>, string[]]>([
  [
    'a second start joins the first; a start while the gateway runs is answered by the status',
    [
      [0, 'start'],
      [1, 'start'],
      [5, 'start'],
    ],
    ['0: STARTING, start', '3: RUNNING, answer', '5: RUNNING'],
  ],
  [
    'a stop overtakes a start, whose outcome is then ignored',
    [
      [0, 'start'],
      [1, 'stop'],
    ],
    ['0: STARTING, start', '1: abandonStart, answer, stop', '1.5: STOPPED'],
  ],
  [
    'a start after a stop waits until the overtaken start has ended',
    [
      [0, 'start'],
      [1, 'stop'],
      [2, 'start'],
    ],
    [
      '0: STARTING, start',
      '1: abandonStart, answer, stop',
      '1.5: STOPPED',
      '2: STARTING',
      '8: start',
      '11: RUNNING, answer',
    ],
  ],
  [
    'a start during a stop begins after the stop',
    [
      [0, 'start'],
      [10, 'stop'],
      [10.1, 'start'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '10: answer, stop',
      '10.1: STARTING',
      '10.5: STOPPED, STARTING, start',
      '13.5: RUNNING, answer',
    ],
  ],
  [
    'a stop during a restart is the last word',
    [
      [0, 'start'],
      [10, 'restart'],
      [10.1, 'stop'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '10: answer, stop, STARTING',
      '10.1: answer',
      '10.5: STOPPED',
    ],
  ],
  [
    'a change that comes while the gateway is being stopped does not bring it back',
    [
      [0, 'start'],
      [10, 'stop'],
      [10.1, 'change', 'soon', 'reload'],
    ],
    ['0: STARTING, start', '3: RUNNING, answer', '10: answer, stop', '10.5: STOPPED'],
  ],
  [
    'a restart during a start begins after the start',
    [
      [0, 'start'],
      [1, 'change', 'change'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer, answer, stop, STARTING',
      '3.5: STOPPED, STARTING, start',
      '6.5: RUNNING, answer',
    ],
  ],
  [
    'a restart that is refused shows the status, and is forgotten when only a click asked for it',
    [
      [0, 'start'],
      [10, 'restart'],
      [14, 'restart'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '10: answer, stop, STARTING',
      '10.5: STOPPED, STARTING, start',
      '13.5: RUNNING, answer',
      '14: RUNNING',
    ],
  ],
  [
    'a change that is refused reaches the gateway later',
    [
      [0, 'start'],
      [10, 'change'],
      [14, 'change'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '10: answer, stop, STARTING',
      '10.5: STOPPED, STARTING, start',
      '13.5: RUNNING, answer',
      '14: RUNNING',
      '18.5: answer, stop, STARTING',
      '19: STOPPED, STARTING, start',
      '22: RUNNING, answer',
    ],
  ],
  [
    'a change that was refused is forgotten when the gateway is stopped',
    [
      [0, 'start'],
      [10, 'change'],
      [14, 'change'],
      [15, 'stop'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '10: answer, stop, STARTING',
      '10.5: STOPPED, STARTING, start',
      '13.5: RUNNING, answer',
      '14: RUNNING',
      '15: answer, stop',
      '15.5: STOPPED',
    ],
  ],
  [
    'several requests for a restart become one',
    [
      [0, 'start'],
      [10, { is: 'restartAskedSoon', delayMs: 2000 }],
      [11, { is: 'restartAskedSoon', delayMs: 2000 }],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '13: answer, stop, STARTING',
      '13.5: STOPPED, STARTING, start',
      '16.5: RUNNING, answer',
    ],
  ],
  [
    'a reload during a start needs no restart, unless another change does',
    [
      [0, 'start'],
      [1, 'reload'],
      [20, 'crash'],
      [20.5, 'reload', 'change'],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer, reload',
      '20: STOPPED, RECONNECTING',
      '21: STARTING, start',
      '24: RUNNING, answer, answer, stop, STARTING',
      '24.5: STOPPED, STARTING, start',
      '27.5: RUNNING, answer',
    ],
  ],
  [
    'a gateway that refuses to reload is restarted; one that was lost meanwhile is asked again',
    [
      [0, 'start'],
      [20, 'reload'],
      [21, 'cut', { is: 'reloadFailed', error: 'Gateway not connected' }],
      [40, 'reload', { is: 'reloadFailed', error: 'unknown method' }],
    ],
    [
      '0: STARTING, start',
      '3: RUNNING, answer',
      '20: reloadSecrets',
      '21: STOPPED, RECONNECTING',
      '22: STARTING, start',
      '25: RUNNING, answer, reload',
      '40: reloadSecrets',
      '40: answer, stop, STARTING',
      '40.5: STOPPED, STARTING, start',
      '43.5: RUNNING, answer',
    ],
  ],
])('%s', (_, script, seen) => expect(play(...script)).toEqual(seen))

test('whatever happens in whatever order, the last request for a start or stop is fulfilled', () => {
  const happenings = ['start', 'stop', 'restart', 'change', 'soon', 'reload', 'crash'] as const
  // Each pause ends in another phase: of a start, a stop, a winding-up, a reconnect.
  const steps = happenings.flatMap(what => [0.2, 2, 6].map(pause => ({ pause, what })))
  // Seven happenings with three pauses make 21 steps, and three steps in a row make 9261 orders.
  for (const first of steps)
    for (const second of steps)
      for (const third of steps) {
        const order = [first, second, third]
        const world = new World()
        world.do('start')
        for (const { pause, what } of order) world.pass(pause).do(what)
        // An hour outlasts the longest refusal of a restart, ten minutes, so whatever was put off
        // has been settled.
        world.pass(3600)
        const { status, start, restartWaits, due } = world.supervision
        // Gives -1 when none of the wishes occurs. Without any stop the gateway is thus expected
        // to run, owing to the start before the script.
        const last = (...wishes: string[]) => order.findLastIndex(({ what }) => wishes.includes(what))
        const isStopped = last('stop') > last('start', 'restart')
        // A change after the stop may start the gateway or not: callers report a change only while it runs.
        const isOpen = isStopped && last('change', 'soon', 'reload') > last('stop')
        // In the open case the state is compared with itself, but the process must still match it
        // and nothing may be left planned.
        const expected = isOpen ? status.state : isStopped ? 'stopped' : 'running'
        // The order stands on both sides so that a failure shows which sequence led to it.
        expect({ order, state: status.state, start, restartWaits, due, alive: world.hasProcess }).toEqual({
          ...{ order, state: expected, start: undefined, restartWaits: undefined, due: {} },
          alive: expected === 'running',
        })
      }
})
