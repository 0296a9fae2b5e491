import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'

/** Prints "ready", tries to take the lock at the first input, prints the result, and runs until its input ends. */
const START = `
import { takeSingleInstanceLock } from '${join(import.meta.dirname, 'single-instance.ts')}'
process.stdin.once('data', () => console.log(takeSingleInstanceLock(process.argv[1], () => undefined)))
console.log('ready')
`

test('when the application is started several times at once after a crash, one start gets the lock', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lock-'))
  mkdirSync(join(folder, 'single-instance'))
  writeFileSync(join(folder, 'single-instance/holder'), '999999999 1')
  const starts = [1, 2, 3, 4].map(() =>
    spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', START, folder]),
  )
  const words = () =>
    Promise.all(starts.map(async ({ stdout }) => String((await once(stdout, 'data'))[0]).trim()))
  await words()
  const answers = words()
  starts.forEach(({ stdin }) => stdin.write('go'))
  expect((await answers).toSorted()).toEqual(['false', 'false', 'false', 'true'])
  starts.forEach(({ stdin }) => stdin.end())
  await Promise.all(starts.map(start => once(start, 'exit')))
  rmSync(folder, { recursive: true, force: true })
})
