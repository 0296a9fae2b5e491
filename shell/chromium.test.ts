/*
 * Runs `Chromium` against a small script that speaks its pipe protocol, to check how events are
 * routed by session. The test itself decides which messages arrive, and in what order.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { Chromium } from './chromium'

/** Stands in for the browser: sends back the messages that a command carries, then answers the command. */
const ECHO = `#!${process.execPath}
const { createReadStream, writeSync } = require('node:fs')
createReadStream('', { fd: 3 }).on('data', commands => {
  for (const command of commands.toString().split('\\0').filter(Boolean)) {
    const { id, params } = JSON.parse(command)
    for (const message of [...params.messages, { id }]) writeSync(4, JSON.stringify(message) + '\\0')
  }
})`

const folder = mkdtempSync(join(tmpdir(), 'chromium-'))
afterAll(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

test.skipIf(process.platform === 'win32')(
  'a follower hears only the events of its own page, until that page is gone',
  async () => {
    const program = join(folder, 'echo')
    // The script is started directly through its `#!` line, so it must be executable.
    writeFileSync(program, ECHO, { mode: 0o755 })
    vi.stubEnv('KELVANE_CHROMIUM', program)
    const chromium = new Chromium([])
    // The script answers last, so once this resolves, all messages before the answer have been
    // handled.
    const say = (...messages: object[]) => chromium.send('say', { messages })
    const heard: string[] = []
    chromium.follow('first', method => heard.push(method))
    // `second` has no follower, and `loaded` is heard. The detach names its session only in
    // `params` and removes the follower, so `late` reaches nobody.
    await say(
      { sessionId: 'second', method: 'another page' },
      { sessionId: 'first', method: 'loaded' },
      { method: 'Target.detachedFromTarget', params: { sessionId: 'first' } },
      { sessionId: 'first', method: 'late' },
    )
    expect(heard).toEqual(['loaded'])
    chromium.kill()
  },
)
