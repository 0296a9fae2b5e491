import { expect, test } from 'vitest'
import { afterLook, allIsWell, isRemedyDue, isRestartDue, type Found } from './hearing'

/** What a look finds, and whether the computer lists any sound device. */
const FINDS: Record<string, [Found['sound'], hasMicrophone: boolean, hasDevices: boolean]> = {
  '.': ['comes', true, true],
  // The microphone was pulled out.
  m: ['comes', false, true],
  // The computer sleeps, is busy, or its sound card hangs.
  '-': ['missing', true, true],
  // The sound server is restarted: first nothing comes, then silence from no device.
  f: ['failed', false, false],
  n: ['comes', false, false],
}

/**
 * What the user is told after each look (Silent, Lost), and what is done: open again what isn't heard, also with
 * another process.
 */
function watch(looks: string) {
  let state = allIsWell(new Date(0))
  let told = ''
  let done = ''
  for (const [index, look] of looks.split('').entries()) {
    const [sound, hasMicrophone, hasDevices] = FINDS[look] ?? ['comes', true, true]
    const found = { sound, hasMicrophone }
    state = afterLook(state, found, new Date(index + 1))
    told += { hears: '.', silent: 'S', lost: 'L' }[state.hearing.is]
    done += !isRemedyDue(state) ? '.' : isRestartDue(state, found, hasDevices) ? 'P' : 'o'
  }
  return { told, done, hearing: state.hearing }
}

test.each([
  ['.m..', '....', '....', 'another microphone has taken over at once'],
  ['.mmmmm.', '..SSSS.', '...o.o.', 'there is no other microphone'],
  ['.----..', '.......', '...o...', 'sound came late after sleep'],
  ['.------.', '.....LL.', '...o.o..', 'the sound card hangs'],
  ['.fff.', '.LLL.', '...P.', 'the sound server was restarted'],
  ['.fffnnnnnnnnnnf.', '.LLLSSSSSSSSSSS.', '...P.o.o.o.o.P..', 'the sound server was away for longer'],
])('%s is told as %s and answered with %s: %s', (looks, told, done) => {
  expect(watch(looks)).toMatchObject({ told, done })
})

test('a loss begins when everything was heard last', () => {
  expect(watch('..fffnn').hearing).toEqual({ is: 'silent', since: new Date(2) })
})
