import { mkdirSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getClawHubCliEntryPath, getOpenClawDir, getOpenClawStatus } from './folders'
import { useTestFolder } from '../core/test-folder'

const folder = useTestFolder()
beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
})
afterEach(() => {
  vi.restoreAllMocks()
})

test('the runtime’s package counts as installed with its package.json, readable or not', () => {
  const dir = folder.at()
  mkdirSync(folder.at('dist'))
  const entryPath = folder.at('openclaw.mjs')
  expect(getOpenClawStatus(dir)).toEqual({ packageExists: false, isBuilt: true, entryPath, dir })
  folder.write('package.json', '{"version": "1.2.3"}')
  expect(getOpenClawStatus(dir)).toMatchObject({ packageExists: true, version: '1.2.3' })
  folder.write('package.json', '{"version":')
  expect(getOpenClawStatus(dir)).toEqual({ packageExists: true, isBuilt: true, entryPath, dir })
})

test('a development run takes runtime and registry tool only from the folder that is named for them', () => {
  vi.stubEnv('TERNWICK_REPO_ROOT', folder.at())
  expect(getOpenClawDir()).toBe(folder.at('node_modules', 'openclaw'))
  expect(getClawHubCliEntryPath()).toBe(folder.at('node_modules', 'clawhub', 'bin', 'clawdhub.js'))
  vi.unstubAllEnvs()
})
