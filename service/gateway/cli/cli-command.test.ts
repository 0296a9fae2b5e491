import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { getOpenClawCliCommand } from './cli-command'

beforeAll(() => Object.assign(process.env, { HOME: "/h/M$ira's", TERNWICK_REPO_ROOT: "/r/it's" }))

const LINK = "/h/M$ira's/.local/bin/openclaw"
const ENTRY = join("/r/it's", 'node_modules/openclaw/openclaw.mjs')

test.each([
  ['linux', [LINK, '/usr/local/bin/openclaw'], `"/h/M\\$ira's/.local/bin/openclaw"`],
  ['linux', ['/usr/local/bin/openclaw'], '/usr/local/bin/openclaw'],
  ['darwin', ['/usr/local/bin/openclaw'], `node "${ENTRY}"`],
  ['linux', ["/r/it's/node_modules/.bin/openclaw"], `"/r/it's/node_modules/.bin/openclaw"`],
  ['win32', ["/r/it's/node_modules/.bin/openclaw.cmd"], `& '/r/it''s/node_modules/.bin/openclaw.cmd'`],
  ['win32', [], `node '${ENTRY.replace("'", "''")}'`],
] as const)('on %s with %j: %s', (platform, files, command) => {
  const exists = (path: unknown) => (files as readonly unknown[]).includes(path)
  expect(getOpenClawCliCommand(platform, false, exists)).toBe(command)
})
