import { execFile } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'

const run = promisify(execFile)

export const SAMPLE_RATE = 16_000

export interface Speech {
  text: string
  language: string
  speaker: string
}

export interface SpeechFile {
  speech: Speech
  file: string
}

const CACHE = join(import.meta.dirname, '../../node_modules/.cache/speech')

const cacheFile = (speech: Speech) =>
  join(CACHE, createHash('sha1').update(JSON.stringify(speech)).digest('hex'))

/** The synthesiser loses memory with every line and dies after some eighty. */
const LINES_PER_PROCESS = 16

/** Has these lines spoken, in a process of their own. */
async function synthesise(lines: Speech[]): Promise<void> {
  await mkdir(CACHE, { recursive: true })
  const files = lines.map((speech): SpeechFile => ({ speech, file: cacheFile(speech) }))
  await run(process.execPath, ['--import', 'tsx', 'speech-worker.ts', JSON.stringify(files)], {
    cwd: import.meta.dirname,
  })
}

/** The samples of one line after another: 16 kHz, one channel. */
export async function* speak(lines: Speech[]): AsyncGenerator<Int16Array> {
  for (const [index, line] of lines.entries()) {
    if (!existsSync(cacheFile(line))) {
      const missing = lines
        .slice(index, index + LINES_PER_PROCESS)
        .filter(next => !existsSync(cacheFile(next)))
      await synthesise(missing)
    }
    const bytes = await readFile(cacheFile(line))
    yield new Int16Array(new Uint8Array(bytes).buffer)
  }
}
