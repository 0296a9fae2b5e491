import { spawnSync } from 'node:child_process'
import { join } from 'node:path'
import { canIsolate } from '../e2e/network-namespace'
import { ensureChromium } from './browser'
import check from './check'

/** Everything that proves the application, the fast checks first. */
export default async function test(): Promise<void> {
  await check()
  runTests('vitest', ['run'])
  ensureChromium()
  // Builds what has changed.
  runTests('playwright', ['test', '--config', 'e2e'], canIsolate() ? [] : inUserNamespace())
}

/** Who isn't root may still give each test a network of its own, inside a user namespace. */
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
