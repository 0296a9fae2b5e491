import { expect, test } from 'vitest'
import { SoundReceipts } from './sound-receipts'

const voice = new Float32Array(320).fill(0.1)
const hiss = new Float32Array(320).fill(0.005)

/**
 * Plays a meeting: "voice 5" is five seconds of speech, "line" a live line, "bound" a new connection ("bound whole": the
 * former one has delivered everything). In "deaf 5" no lines can come.
 */
function play(...script: string[]): string[] {
  let now = 0
  const seen: string[] = []
  const note = (what: string | undefined) => what && seen.push(`${now / 1000}: ${what}`)
  const missing = (since: Date | undefined) => note(since && `missing since ${since.getTime() / 1000}`)
  const receipts = new SoundReceipts(() => new Date(now))
  for (const [what, seconds] of script.map(step => step.split(' '))) {
    if (what === 'line') missing(receipts.receive())
    else if (what === 'bound') receipts.bind(seconds === 'whole')
    else if (what === 'stuck') missing(receipts.lose())
    else if (what === 'held') receipts.hold()
    else if (what === 'sent') missing(receipts.release())
    else if (what === 'ended') missing(receipts.end(false))
    else if (what === 'unanswered') missing(receipts.end(true))
    else
      for (const end = now + Number(seconds) * 1000; now < end;) {
        now += 20
        note(receipts.send(what === 'hiss' ? hiss : voice, what !== 'deaf'))
      }
  }
  return seen
}

test.each<[string, string[], string[]]>([
  ['lines that come now and then', ['voice 8', 'line', 'voice 9', 'line', 'voice 9'], []],
  ['silence', ['line', 'voice 5', 'hiss 60', 'voice 4'], []],
  ['a dead connection of the lines', ['line', 'voice 11', 'line', 'voice 5'], ['10: lines']],
  [
    'a dead connection of the meeting',
    ['voice 3', 'line', 'voice 20', 'bound', 'voice 2', 'line', 'voice 2', 'line'],
    ['13: lines', '23: meeting', '25: missing since 3'],
  ],
  [
    'a connection that ends long after it has died',
    ['line', 'voice 15', 'bound', 'voice 2', 'line'],
    ['10: lines', '17: missing since 0'],
  ],
  [
    'a network that has changed soon after the connection had died, before any line',
    ['voice 4', 'bound', 'voice 1', 'line', 'voice 1', 'bound', 'line'],
    ['5: missing since 0'],
  ],
  [
    'sound that is held back, but not for a moment only',
    ['line', 'voice 5', 'line', 'held', 'hiss 1', 'sent', 'hiss 60', 'held', 'hiss 3', 'sent'],
    ['69: missing since 66'],
  ],
  [
    'a network that comes and goes',
    ['held', 'hiss 1', 'sent', 'hiss 3', 'held', 'hiss 1', 'sent', 'hiss 3', 'held', 'hiss 1', 'sent'],
    ['5: missing since 0'],
  ],
  ['an end that the cloud confirms, or needn’t confirm', ['line', 'voice 8', 'ended'], []],
  ['a refused connection of the lines', ['line', 'voice 11', 'deaf 90', 'voice 8'], ['10: lines']],
  [
    'a loss long after the connection of the lines was refused',
    ['line', 'deaf 600', 'stuck', 'deaf 6', 'stuck', 'deaf 94', 'bound', 'deaf 1', 'ended'],
    ['10: lines', '600: missing since 540', '606: missing since 600', '616: lines', '701: missing since 640'],
  ],
  [
    'a dead connection of the meeting, and another one of the lines',
    ['line', 'hiss 100', 'voice 10', 'deaf 1', 'voice 10', 'bound', 'voice 1', 'line'],
    ['110: lines', '121: meeting', '122: missing since 0'],
  ],
  [
    'an end without an answer',
    ['voice 3', 'line', 'voice 15', 'unanswered'],
    ['13: lines', '18: missing since 3'],
  ],
  [
    'an end without a connection',
    ['line', 'voice 1', 'held', 'hiss 3', 'unanswered'],
    ['4: missing since 1'],
  ],
  [
    'a cloud that was only slow',
    ['line', 'voice 20', 'line', 'bound', 'voice 2', 'line'],
    ['10: lines', '20: meeting'],
  ],
  ['speech that nobody understands', ['line', 'voice 20', 'bound', 'voice 90'], ['10: lines', '20: meeting']],
  [
    'lines that are rare',
    ['line', 'voice 20', 'bound whole', 'voice 2', 'line', 'voice 35', 'line', 'voice 40'],
    ['10: lines', '20: meeting', '42: lines', '77: lines', '97: meeting'],
  ],
  [
    'music that has arrived, and a dead connection long after it',
    ['line', 'voice 20', 'bound whole', 'voice 90', 'line', 'hiss 90', 'voice 5', 'bound', 'line'],
    ['10: lines', '20: meeting', '40: lines', '205: missing since 110'],
  ],
  [
    'a network that changes while nobody speaks, after one that was only suspected',
    ['line', 'voice 20', 'bound whole', 'hiss 60', 'bound', 'voice 1', 'line'],
    ['10: lines', '20: meeting'],
  ],
  [
    'music after the first word',
    ['line', 'voice 20', 'bound', 'voice 30', 'line'],
    ['10: lines', '20: meeting'],
  ],
  [
    'lines that come back later than the meeting’s connection',
    ['line', 'voice 20', 'bound', 'deaf 15', 'voice 1', 'line'],
    ['10: lines', '20: meeting', '36: missing since 0'],
  ],
  ['music before the first word', ['voice 90', 'line'], ['10: lines']],
  [
    'sound that doesn’t leave the computer',
    ['voice 2', 'line', 'voice 6', 'stuck', 'bound', 'voice 1', 'line', 'voice 6', 'stuck'],
    ['8: missing since 2', '15: missing since 9'],
  ],
])('%s', (_, script, expected) => expect(play(...script)).toEqual(expected))
