/*
 * Feeds hand-built byte arrays through the conversion of stored recordings and checks the type and
 * size of the file that results. The packets made here are used both for whole conversions and for
 * the splitter alone. A table of clock texts closes the tests.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { formatPlaybackTime } from './format-playback-time'
import { splitLengthPrefixedFrames, toSoundFile } from './stored-recording'

// `fromOpus` asks a new `Audio` whether it can play the file; an empty answer would end in
// `OpusUnsupportedError`.
beforeAll(() =>
  vi.stubGlobal(
    'Audio',
    class {
      canPlayType = () => 'probably'
    },
  ),
)

const packet = (length: number) => [length & 255, length >> 8, ...Array.from({ length }, () => 7)]
const packets = [...packet(3), ...packet(4000), ...packet(80)]
const samples = [1, 0, 2, 0, 3, 0, 0, 0]
const wav = [...new TextEncoder().encode('RIFF....WAVEfmt '), ...samples]

// A WAV header adds 44 bytes, and an odd last byte is dropped: 5 bytes of `raw` give 44 + 4 = 48.
// The 5008 bytes without a format do split into two packets, but 4235 bytes remain, too many for a
// cut-off packet, so they count as samples.
test.each([
  ['packets', packets, 'opus', 'audio/ogg', 4219],
  ['packets of a format nobody told', packets, null, 'audio/ogg', 4219],
  ['samples', samples, ' PCM_S16LE ', 'audio/wav', 52],
  ['samples that could be a packet', packet(3), 'raw', 'audio/wav', 48],
  [
    'samples of a format nobody told',
    [...samples, ...Array.from({ length: 5000 }, () => 0)],
    null,
    'audio/wav',
    5052,
  ],
  ['a WAV file', wav, 'pcm', '', wav.length],
])('%s can be played', async (_what, bytes, format, type, size) => {
  const file = await toSoundFile(new Blob([Uint8Array.from(bytes)]), { format, sampleRate: null })
  expect(file.type).toBe(type)
  expect(file.size).toBe(size)
})

test.each([
  ['opus', [0, 0, 1]],
  [null, []],
])('a recording of the format %s without sound fails', async (format, bytes) => {
  const stored = new Blob([Uint8Array.from(bytes)])
  await expect(toSoundFile(stored, { format, sampleRate: null })).rejects.toBeInstanceOf(Error)
})

test('packets are read up to the first that cannot be one', () => {
  const lengths = (bytes: number[]) =>
    splitLengthPrefixedFrames(Uint8Array.from(bytes)).frames.map(({ length }) => length)
  expect(lengths([...packets, 0, 0, ...packet(5)])).toEqual([3, 4000, 80])
  expect(lengths([...packet(3), ...packet(4001)])).toEqual([3])
  expect(lengths([...packet(3), 9, 0, 7])).toEqual([3])
})

test.each([
  [3725, '01:02:05'],
  [59.9, '00:59'],
  [-1, '00:00'],
  [Infinity, '00:00'],
])('%d seconds read as %s', (seconds, text) => expect(formatPlaybackTime(seconds)).toBe(text))
