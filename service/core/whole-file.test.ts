import { spawnSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, test } from 'vitest'

/** Writes 100 KB in both ways and prints the errors. */
const WRITER = `
import { writeWholeFile, writeWholeFileSync } from ${JSON.stringify(resolve(import.meta.dirname, 'whole-file.ts'))}
process.on('SIGXFSZ', () => {}) // else the limit ends the process
const [path, content] = [process.argv[1], 'new'.repeat(30_000)]
await writeWholeFile(path, content).catch(error => console.log(error.code))
try { writeWholeFileSync(path, content) } catch (error) { console.log(error.code) }`

test.skipIf(process.platform === 'win32')(
  'the former file stays when the disk has no room for all of the new one',
  () => {
    const folder = mkdtempSync(join(tmpdir(), 'full-'))
    const path = join(folder, 'notes')
    writeFileSync(path, 'old')
    // A limit on the size of files cuts a write short as a full disk does.
    const command = 'ulimit -f 16; exec "$0" --import tsx --input-type=module -e "$1" "$2"'
    const env = { ...process.env, TSX_DISABLE_CACHE: '1' }
    const { stdout } = spawnSync('sh', ['-c', command, process.execPath, WRITER, path], {
      env,
      encoding: 'utf8',
    })
    expect(stdout).toBe('EFBIG\nEFBIG\n')
    expect(readFileSync(path, 'utf8')).toBe('old')
    expect(readdirSync(folder)).toEqual(['notes'])
    rmSync(folder, { recursive: true })
  },
)
