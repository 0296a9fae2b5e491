import { expect, test, vi } from 'vitest'
import { createAgent } from '../agents-channels/agents'
import { saveChannel } from '../agents-channels/channels'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { getAllSettings } from '../core/settings'
import { createProviderService } from '../providers/provider-service'
import { LAUNCH_STEPS } from './launch-steps'

const home = useRuntimeHome()
const CONFIG = '.openclaw/openclaw.json'
const gateway = {
  getStatus: () => ({ state: 'stopped', port: 1 }) as const,
  debouncedReload: vi.fn<() => void>(),
  debouncedRestart: vi.fn<() => void>(),
}

async function prepareLaunch(): Promise<string> {
  const settings = await getAllSettings()
  for (const step of LAUNCH_STEPS) await step(settings)
  return home.read(CONFIG)
}

const channels: [type: string, fields: object, account?: string][] = [
  ['telegram', { botToken: '12:ab' }],
  ['telegram', { botToken: '34:cd' }, 'sales'],
  ['whatsapp', { enabled: false }],
  ['wecom', { botId: 'b' }],
  ['feishu', { appId: 'f' }],
  ['dingtalk', { clientId: 'd' }],
  ['qqbot', { appId: 'q' }],
]

test('what the user has set up outlives the preparation of a launch, and a second one changes nothing', async () => {
  for (const plugin of ['wecom', 'feishu-openclaw-plugin', 'dingtalk']) {
    const folder = `build/openclaw-plugins/${plugin}`
    home.write(`${folder}/openclaw.plugin.json`, { id: plugin })
    home.write(`${folder}/package.json`, { version: '1.0.0' })
  }
  home.store({ unknown: { to: ['us'] }, agents: { defaults: { compaction: { mode: 'odd', keep: 1 } } } })
  const providers = createProviderService(gateway)
  const custom = { id: 'custom-1a2b3c4d', vendorId: 'custom', baseUrl: 'http://llm.test/v1', model: 'small' }
  await providers.createAccount(custom, 'sk-1')
  await providers.createAccount({ id: 'k', vendorId: 'moonshot' }, 'sk-2')
  await providers.createAccount({ id: 'a', vendorId: 'anthropic' }, 'sk-3')
  await providers.createAccount({ id: 'm', vendorId: 'minimax-portal' })
  await providers.setDefaultAccount('k')
  await createAgent('Sales')
  for (const [type, fields, accountId = 'default'] of channels) {
    expect(await saveChannel(gateway, type, { ...fields }, accountId)).toEqual({ success: true })
  }
  const { plugins, ...before } = JSON.parse(home.read(CONFIG)) as { plugins: { allow: string[] } }

  const prepared = await prepareLaunch()
  expect(JSON.parse(prepared)).toMatchObject(before)
  expect(home.stored('plugins', 'allow')).toEqual(expect.arrayContaining(plugins.allow))
  expect(home.stored('plugins', 'entries', 'whatsapp')).toEqual({ enabled: false })
  expect(await prepareLaunch()).toBe(prepared)
  for (const [type, fields, accountId = 'default'] of channels) {
    await saveChannel(gateway, type, { ...fields }, accountId)
    expect(home.read(CONFIG)).toBe(prepared)
  }
  expect((await providers.listAccounts()).map(({ id }) => id)).toEqual([custom.id, 'k', 'a', 'm'])
})
