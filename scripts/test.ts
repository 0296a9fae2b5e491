import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { canIsolate } from '../e2e/network-namespace'
import { ensureChromium } from './browser'
import check from './check'

/** Runs all checks and tests, the fast ones first. */
export default async function test(): Promise<void> {
  await check()
  runTests('vitest', ['run'])
  await ensureChromium()
  runWindowTests()
}

/**
 * Runs the tests in real windows: all, or those whose paths contain one of the parts. Playwright builds the
 * application first if it has changed.
 */
export function runWindowTests(...parts: string[]): void {
  runTests('playwright', ['test', '--config', 'e2e', ...parts], canIsolate() ? [] : inUserNamespace())
}

/** Each test has a network of its own. Users other than root can create one only inside a user namespace. */
function inUserNamespace(): string[] {
  const launcher = 'unshare --map-current-user --keep-caps'
  const { status } = spawnSync(`${launcher} --net true`, { shell: true })
  return status === 0 ? launcher.split(' ') : []
}

function runTests(program: string, args: string[], launcher: string[] = []): void {
  const [command = '', ...rest] = [...launcher, join('node_modules', '.bin', program), ...args]
  const { status } = spawnSync(command, rest, { stdio: 'inherit', shell: process.platform === 'win32' })
  if (status !== 0) process.exit(status ?? 1)
}
