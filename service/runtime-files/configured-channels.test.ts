import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listConfiguredChannelsFromConfig } from './configured-channels'

let home: string
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'))
  vi.stubEnv('HOME', home)
  vi.stubEnv('USERPROFILE', home)
})
afterEach(() => {
  rmSync(home, { recursive: true })
  vi.unstubAllEnvs()
})

test.each([
  [{}, []],
  [{ channels: [] }, []],
  [{ channels: { telegram: { enabled: true }, discord: {}, slack: { enabled: false, a: 1 } } }, ['telegram']],
])('of %j it lists %j', async (config, channels) => {
  expect(await listConfiguredChannelsFromConfig(config)).toEqual(channels)
})

test('WhatsApp is there once an account has a folder, until it is switched off', async () => {
  const credentials = join(home, '.openclaw', 'credentials', 'whatsapp')
  mkdirSync(credentials, { recursive: true })
  writeFileSync(join(credentials, 'notes.txt'), '')
  expect(await listConfiguredChannelsFromConfig({})).toEqual([])
  mkdirSync(join(credentials, 'default'))
  expect(await listConfiguredChannelsFromConfig({})).toEqual(['whatsapp'])
  const off = { plugins: { entries: { whatsapp: { enabled: false } } } }
  expect(await listConfiguredChannelsFromConfig(off)).toEqual([])
})
