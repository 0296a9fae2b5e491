/*
 * Writes the same 10,000 lines through the logger and through a plain print and append, and
 * compares how long each keeps the event loop active. The logger's file is then counted, since a
 * logger that lost lines would seem fast.
 */
import './our-shell'
import { appendFileSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { performance } from 'node:perf_hooks'
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises'
import { report } from './report'

const LINES = 10_000
const LINES_PER_TURN = 50

/** How long 10,000 log lines keep the event loop busy. */
export default async function logLines(): Promise<void> {
  const { createLogger } = await import('../service/core/logger')
  const userData = mkdtempSync(join(tmpdir(), 'bench-'))
  const logger = createLogger()
  logger.init({ getPath: () => userData, getVersion: () => 'bench', isPackaged: true })
  const details = { channel: 'gateway:status', port: 18789 }

  const logged = await busyTime(i => logger.info(`line ${i}`, details))
  const plainFile = join(userData, 'plain.txt')
  const plain = await busyTime(i => {
    const line = `[${new Date().toISOString()}] [INFO ] line ${i} ${JSON.stringify(details, null, 2)}`
    console.log(line)
    appendFileSync(plainFile, `${line}\n`)
  })

  const written = readFileSync(logger.getLogFilePath() ?? '', 'utf8').match(/line \d+/g)?.length
  rmSync(userData, { recursive: true })
  if (written !== LINES) throw new Error(`${written} of ${LINES} lines reached the file`)
  report('10,000 log lines', logged, ['each line appended at once', plain], 200)
}

async function busyTime(write: (i: number) => void): Promise<number> {
  // Nothing is printed, since the terminal's speed isn't the logger's.
  const print = process.stdout.write.bind(process.stdout)
  // `true` tells the writer that the stream can take more, so nobody waits for it to drain.
  process.stdout.write = () => true
  await nextTurn()
  const start = performance.eventLoopUtilization()
  for (let i = 1; i <= LINES; i++) {
    write(i)
    // A turn of the event loop after 50 lines, 200 turns in all, lets timers and finished file
    // operations of the writer run in between, as they would in a busy program.
    if (i % LINES_PER_TURN === 0) await nextTurn()
  }
  // The last lines reach the file half a second later.
  await sleep(1000)
  // Given the earlier reading, this answers the difference since then. `active` leaves out the
  // time spent idle, so the second of sleep adds nothing but the work done in it.
  const { active } = performance.eventLoopUtilization(start)
  process.stdout.write = print
  return active
}
