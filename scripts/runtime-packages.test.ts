import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { describeMissingPackages } from './runtime-packages'

const folder = mkdtempSync(join(tmpdir(), 'packages-'))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

const WHOLE = {
  'openclaw/openclaw.mjs': '',
  'openclaw/package.json': '{"dependencies":{"ws":"8"}}',
  'openclaw/node_modules/ws/package.json': '{}',
  'clawhub/bin/clawdhub.js': '',
  'clawhub/package.json': '{}',
  'baileys/package.json': '{}',
  'qrcode-terminal/package.json': '{}',
}

test.each([
  ['nothing when all is there', [], []],
  [
    'each package that isn’t there',
    Object.keys(WHOLE),
    ['openclaw', 'clawhub', 'baileys', 'qrcode-terminal'],
  ],
  ['one whose own packages lie elsewhere', ['openclaw/node_modules/ws/package.json'], ['openclaw']],
  ['one that npm has taken in an old, empty version', ['openclaw/openclaw.mjs'], ['openclaw']],
])('an installer’s maker is told %s', (_, absent, named) => {
  for (const [path, text] of Object.entries(WHOLE)) {
    if (absent.includes(path)) continue
    mkdirSync(dirname(join(folder, 'node_modules', path)), { recursive: true })
    writeFileSync(join(folder, 'node_modules', path), text)
  }
  const told = describeMissingPackages(folder)
  expect([...told.matchAll(/^ {2}([\w-]+):/gm)].map(([, name]) => name)).toEqual(named)
})
