import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { app, lifetime } from './app'
import { browser } from './browser'

/** Stands in for the browser: the first start is handed over to a dying one, the second finds the profile locked. */
const THIRD_TIME_LUCKY = `#!${process.execPath}
const { appendFileSync, createReadStream, readFileSync, writeSync } = require('node:fs')
const starts = __filename + '-starts'
appendFileSync(starts, '.')
const count = readFileSync(starts).length
if (count === 1) process.exit(0)
if (count === 2) {
  writeSync(2, 'Failed to create a ProcessSingleton for your profile directory.')
  process.exit(21)
}
createReadStream('', { fd: 3 }).on('data', commands => {
  for (const command of commands.toString().split('\\0').filter(Boolean)) {
    const { id, method } = JSON.parse(command)
    if (method === 'Browser.close') process.exit(0)
    writeSync(4, JSON.stringify({ id }) + '\\0')
  }
})`

const folder = mkdtempSync(join(tmpdir(), 'browser-'))
afterAll(async () => {
  await lifetime.closeBrowser()
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
  rmSync(folder, { recursive: true })
})

test.skipIf(process.platform === 'win32')(
  'the application starts though the browser of one that was killed still holds the profile',
  async () => {
    const program = join(folder, 'program')
    writeFileSync(program, THIRD_TIME_LUCKY, { mode: 0o755 })
    vi.stubEnv('KELVANE_CHROMIUM', program)
    vi.spyOn(app, 'getPath').mockReturnValue(folder)
    const waitingForExit = process.listenerCount('exit')
    await expect(browser()).resolves.toBeDefined()
    // Of all browsers that were started, only the one that runs has to be ended with this process.
    expect(process.listenerCount('exit')).toBe(waitingForExit + 1)
  },
)
