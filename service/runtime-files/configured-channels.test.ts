import { mkdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { listConfiguredChannelsFromConfig } from './configured-channels'
import { useRuntimeHome } from './runtime-home'

const home = useRuntimeHome()

test.each([
  [{}, []],
  [{ channels: [] }, []],
  [
    { channels: { defaults: { groupPolicy: 'open' }, modelByChannel: { line: {} }, line: { a: 1 } } },
    ['line'],
  ],
  [{ channels: { telegram: { enabled: true }, discord: {}, slack: { enabled: false, a: 1 } } }, ['telegram']],
])('of %j it lists %j', async (config, channels) => {
  expect(await listConfiguredChannelsFromConfig(config)).toEqual(channels)
})

test('WhatsApp is there once an account has a folder, until it is switched off', async () => {
  const credentials = '.openclaw/credentials/whatsapp'
  home.write(`${credentials}/notes.txt`, '')
  expect(await listConfiguredChannelsFromConfig({})).toEqual([])
  mkdirSync(home.at(credentials, 'default'))
  expect(await listConfiguredChannelsFromConfig({})).toEqual(['whatsapp'])
  const accounts = { default: {}, sales: {} }
  const off = { plugins: { entries: { whatsapp: { enabled: false } } }, channels: { whatsapp: { accounts } } }
  expect(await listConfiguredChannelsFromConfig(off)).toEqual([])
})
