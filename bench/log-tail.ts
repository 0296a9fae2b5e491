/*
 * Fills the logger's own file with 200 MB, then times the logger's tail against reading and
 * splitting the whole file. Both results must be the same text, or the measurement throws.
 */
import './our-shell'
import { appendFileSync, mkdtempSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { timeOf } from './figures'
import { report } from './report'

const FILE_BYTES = 200 * 1024 * 1024
const TAIL_LINES = 200

/** How long the last 200 lines of a 200 MB log take. */
export default async function logTail(): Promise<void> {
  const { createLogger } = await import('../service/core/logger')
  const userData = mkdtempSync(join(tmpdir(), 'bench-'))
  try {
    const logger = createLogger()
    logger.init({ getPath: () => userData, getVersion: () => 'bench', isPackaged: true })
    const file = logger.getLogFilePath() ?? ''
    const block = '[2026-01-01T00:00:00.000Z] [INFO ] 会议记录已保存 gateway answered\n'.repeat(15_000)
    // The size is counted in bytes, because the Chinese characters take three each in UTF-8. The
    // last block may carry the file past 200 MB by less than its own length.
    for (let size = 0; size < FILE_BYTES; size += Buffer.byteLength(block)) appendFileSync(file, block)

    let tail = ''
    let expected = ''
    const measured = await timeOf(async () => (tail = await logger.readLogFile(TAIL_LINES)))
    const whole = await timeOf(async () => {
      const lines = (await readFile(file, 'utf8')).split('\n')
      // The file ends with a line break, so the split leaves an empty last piece: 201 pieces are
      // 200 lines and the final break.
      expected = lines.slice(-TAIL_LINES - 1).join('\n')
    })
    if (tail !== expected) throw new Error('The tail differs from the end of the file')
    report('Tail of a 200 MB log', measured, ['reading the whole file', whole], 50)
  } finally {
    rmSync(userData, { recursive: true })
  }
}
