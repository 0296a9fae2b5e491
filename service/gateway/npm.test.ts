/*
 * Checks which command findNpm starts on Windows, with a runner that records its calls and starts
 * nothing.
 */
import { chmodSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import type { CommandRunner } from '../core/run-command'
import { useTestFolder } from '../core/test-folder'
import { findNpm } from './npm'

const folder = useTestFolder()
afterEach(() => vi.unstubAllEnvs())

test('on Windows our own engine runs npm, unless another program stands in its place', async () => {
  const [program, script] = [folder.at('npm.CMD'), folder.at('node_modules/npm/bin/npm-cli.js')]
  folder.write('npm.CMD', '')
  // The PATH search passes over files that may not be executed.
  chmodSync(program, 0o755)
  vi.stubEnv('PATH', folder.at())
  const run = vi.fn<CommandRunner>(async () => ({ code: 0, stdout: '', stderr: '', timedOut: false }))
  // Looks for npm afresh on each call, since findNpm chooses between script and program when it is
  // called, not when start runs.
  const called = async () => {
    await findNpm(run, 'win32').start(['install'], { timeoutMs: 1000 })
    return run.mock.lastCall?.slice(0, 2)
  }
  expect(await called()).toEqual([program, ['install']])
  folder.write('node_modules/npm/bin/npm-cli.js', '')
  expect(await called()).toEqual([process.execPath, [script, 'install']])
})
