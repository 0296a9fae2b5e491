/*
 * Synthesises the lines listed as JSON in the first command-line argument and writes each to its
 * file as bare 16-bit samples at `SAMPLE_RATE`, without a WAV header. The configuration and both
 * voices are loaded once, before the first line is spoken.
 */
import { createRequire } from 'node:module'
import { writeWholeFile } from '../whole-file'
import { SAMPLE_RATE, WAV_HEADER_BYTES, type Speech, type SpeechFile } from './speech'

interface Synthesiser {
  loadConfig(config: unknown): void
  loadVoice(voice: unknown): void
  /** Returns the bytes of a WAV file with one channel and 16 bits. */
  speak(text: string, options: { rawdata: 'array'; voice: string; speed: number; pitch: number }): number[]
}

// The package reads its data with `require`, and so do we.
const require = createRequire(import.meta.url)
const synthesiser = require('mespeak') as Synthesiser
synthesiser.loadConfig(require('mespeak/src/mespeak_config.json'))
synthesiser.loadVoice(require('mespeak/voices/en/en.json'))
synthesiser.loadVoice(require('mespeak/voices/zh.json'))

function speak({ text, language, speaker }: Speech): Int16Array {
  // The text goes in as one character per UTF-8 byte, so "é" becomes two. Speaker "3" gets pitch
  // 30 + 69 % 60 = 39.
  const wav = Buffer.from(
    synthesiser.speak(Buffer.from(text).toString('latin1'), {
      rawdata: 'array',
      voice: language === 'zh' ? 'zh' : 'en/en',
      speed: 165,
      pitch: 30 + ((Number(speaker) * 23) % 60),
    }),
  )
  const rate = wav.readUInt32LE(24)
  // Reads 0 beyond the end, because interpolating the last sample may ask for one more.
  const sample = (index: number) =>
    WAV_HEADER_BYTES + index * 2 + 1 < wav.length ? wav.readInt16LE(WAV_HEADER_BYTES + index * 2) : 0
  const spoken = new Int16Array(Math.floor((((wav.length - WAV_HEADER_BYTES) / 2) * SAMPLE_RATE) / rate))
  for (let index = 0; index < spoken.length; index++) {
    // At a rate of 22,050, index 1 falls at 1.378: 37.8 % of the way from sample 1 to sample 2.
    const position = (index * rate) / SAMPLE_RATE
    const before = Math.floor(position)
    spoken[index] = sample(before) + (position - before) * (sample(before + 1) - sample(before))
  }
  return spoken
}

for (const { speech, file } of JSON.parse(process.argv[2] ?? '[]') as SpeechFile[])
  writeWholeFile(file, Buffer.from(speak(speech).buffer))
