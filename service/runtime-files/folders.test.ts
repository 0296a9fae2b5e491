import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getClawHubCliEntryPath, getOpenClawDir, getOpenClawStatus } from './folders'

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

test('a development run takes runtime and registry tool only from the folder that is named for them', () => {
  vi.stubEnv('TERNWICK_REPO_ROOT', dir)
  expect(getOpenClawDir()).toBe(join(dir, 'node_modules', 'openclaw'))
  expect(getClawHubCliEntryPath()).toBe(join(dir, 'node_modules', 'clawhub', 'bin', 'clawdhub.js'))
  vi.unstubAllEnvs()
})
