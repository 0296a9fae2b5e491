import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { expandPath, getOpenClawStatus } from './folders'

let dir: string
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  dir = mkdtempSync(join(tmpdir(), 'openclaw-'))
})
afterEach(() => {
  rmSync(dir, { recursive: true })
  vi.restoreAllMocks()
})

test('the runtime’s package counts as installed with its package.json, readable or not', () => {
  mkdirSync(join(dir, 'dist'))
  const entryPath = join(dir, 'openclaw.mjs')
  expect(getOpenClawStatus(dir)).toEqual({ packageExists: false, isBuilt: true, entryPath, dir })
  writeFileSync(join(dir, 'package.json'), '{"version": "1.2.3"}')
  expect(getOpenClawStatus(dir)).toMatchObject({ packageExists: true, version: '1.2.3' })
  writeFileSync(join(dir, 'package.json'), '{"version":')
  expect(getOpenClawStatus(dir)).toEqual({ packageExists: true, isBuilt: true, entryPath, dir })
})

test('only a leading tilde means home', () => {
  expect(['~', '~/.openclaw', '/a/~', 'b'].map(expandPath)).toEqual([
    homedir(),
    `${homedir()}/.openclaw`,
    '/a/~',
    'b',
  ])
})
