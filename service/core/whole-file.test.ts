import { spawnSync } from 'node:child_process'
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { useTestFolder } from './test-folder'
import { writeWholeFile } from './whole-file'

const folder = useTestFolder()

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
    const path = folder.at('notes')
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
    expect(readdirSync(folder.at())).toEqual(['notes'])
  },
)

test.skipIf(process.platform === 'win32')(
  'other users can’t read a secret at any moment of its saving',
  async () => {
    writeFileSync(folder.at('keys'), 'old', { mode: 0o600 })
    const modes = new Set<number>()
    let isSaved = false
    const saving = writeWholeFile(folder.at('keys'), 'new').finally(() => (isSaved = true))
    while (!isSaved) {
      // While this process stands still, the system ends the step that is under way, and no other one begins.
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 20)
      for (const name of readdirSync(folder.at())) modes.add(statSync(folder.at(name)).mode & 0o777)
      await nextTurn()
    }
    await saving
    expect([...modes]).toEqual([0o600])
  },
)
