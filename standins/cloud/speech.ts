import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'

const run = promisify(execFile)

export const SAMPLE_RATE = 16_000
export const WAV_HEADER_BYTES = 44

export interface Speech {
  text: string
  language: string
  speaker: string
}

export interface SpeechFile {
  speech: Speech
  file: string
}

export const SPEECH_CACHE = join(import.meta.dirname, '../../node_modules/.cache/speech')

const cacheFile = (speech: Speech) =>
  join(SPEECH_CACHE, createHash('sha1').update(JSON.stringify(speech)).digest('hex'))

/** The synthesiser loses memory with every line and dies after some eighty. */
const LINES_PER_PROCESS = 16

/** Synthesises the next `count` lines that aren't in the cache, in a process of its own. */
async function synthesise(lines: Speech[], count: number): Promise<void> {
  const missing = new Map<string, SpeechFile>()
  for (const speech of lines) {
    const file = cacheFile(speech)
    if (!existsSync(file)) missing.set(file, { speech, file })
    if (missing.size === count) break
  }
  await run(
    process.execPath,
    ['--import', 'tsx', 'speech-worker.ts', JSON.stringify([...missing.values()])],
    {
      cwd: import.meta.dirname,
    },
  )
}

/** The samples of one line after another: 16 kHz, one channel. */
export async function* speak(lines: Speech[]): AsyncGenerator<Int16Array> {
  let count = 2 // so that a listener needn't wait long for the beginning
  for (const [index, line] of lines.entries()) {
    if (!existsSync(cacheFile(line))) {
      await synthesise(lines.slice(index), count)
      count = LINES_PER_PROCESS
    }
    const bytes = await readFile(cacheFile(line))
    yield new Int16Array(new Uint8Array(bytes).buffer)
  }
}
