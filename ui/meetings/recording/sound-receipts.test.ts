import { expect, test } from 'vitest'
import { SoundReceipts } from './sound-receipts'

const voice = new Float32Array(320).fill(0.1)
const hiss = new Float32Array(320).fill(0.005)

/** Plays a meeting: "voice 5" is five seconds of speech, "line" a live line, "bound" a new connection. */
function play(...script: string[]): string[] {
  let now = 0
  const seen: string[] = []
  const note = (what: string | undefined) => what && seen.push(`${now / 1000}: ${what}`)
  const missing = (since: Date | undefined) => note(since && `missing since ${since.getTime() / 1000}`)
  const receipts = new SoundReceipts(() => new Date(now))
  for (const [what, seconds] of script.map(step => step.split(' '))) {
    if (what === 'line') missing(receipts.receive())
    else if (what === 'bound') receipts.bind()
    else if (what === 'stuck') missing(receipts.lose())
    else
      for (const end = now + Number(seconds) * 1000; now < end;) {
        now += 20
        note(receipts.send(what === 'voice' ? voice : hiss))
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
    'a cloud that was only slow',
    ['line', 'voice 20', 'line', 'bound', 'voice 2', 'line'],
    ['10: lines', '20: meeting'],
  ],
  ['speech that nobody understands', ['line', 'voice 20', 'bound', 'voice 90'], ['10: lines', '20: meeting']],
  ['music before the first word', ['voice 90', 'line'], ['10: lines']],
  [
    'sound that doesn’t leave the computer',
    ['voice 2', 'line', 'voice 6', 'stuck', 'bound', 'voice 1', 'line', 'voice 6', 'stuck'],
    ['8: missing since 2', '15: missing since 9'],
  ],
])('%s', (_, script, expected) => expect(play(...script)).toEqual(expected))
