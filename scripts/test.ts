import { spawnSync } from 'node:child_process'
import { ensureChromium } from './browser'
import check from './check'

/** Everything that proves the application, the fast checks first. */
export default async function test(): Promise<void> {
  await check()
  runTests('vitest', ['run'])
  ensureChromium()
  // Builds what has changed.
  runTests('playwright', ['test', '--config', 'e2e'])
}

function runTests(program: string, args: string[]): void {
  const { status } = spawnSync(`node_modules/.bin/${program}`, args, {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}
