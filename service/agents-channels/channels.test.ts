import { existsSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_SETTINGS } from '#contract/app-settings'
import type { JsonObject } from '../core/json-object'
import {
  deleteChannelAccountConfig,
  getChannelFormValues,
  setChannelDefaultAccount,
  setChannelEnabled,
} from './channel-config'
import { repairChannels } from './channel-repair'
import { deleteChannel, saveChannel } from './channels'
import { syncProxyConfigToOpenClaw } from './openclaw-proxy'
import { useRuntimeHome } from '../runtime-files/runtime-home'

const home = useRuntimeHome()
const gateway = {
  getStatus: () => ({ state: 'running', port: 1 }) as const,
  debouncedReload: vi.fn<() => void>(),
  debouncedRestart: vi.fn<() => void>(),
}
const save = (channelType: string, fields: JsonObject, accountId?: string) =>
  saveChannel(gateway, channelType, fields, accountId)
const stored = (...path: string[]) => home.stored('channels', ...path)
beforeEach(() => home.buildIn('telegram', 'qqbot'))

test('the same form twice changes nothing, and the gateway isn’t asked again', async () => {
  const form = { botToken: ' 12:ab ', allowedUsers: '1,2' }
  expect(await save('telegram', form, 'default')).toEqual({ success: true })
  const text = home.read('.openclaw/openclaw.json')
  expect(await save('telegram', form, 'default')).toEqual({ success: true, noChange: true })
  expect(home.read('.openclaw/openclaw.json')).toBe(text)
  expect(gateway.debouncedReload).toHaveBeenCalledTimes(1)
  expect(await getChannelFormValues('telegram')).toEqual({ botToken: '12:ab', allowedUsers: '1, 2' })

  expect(await save('telegram', { allowFrom: ['3'] }, 'default')).toEqual({ success: true })
  expect(stored('telegram', 'accounts', 'default', 'allowFrom')).toEqual(['3'])
})

const binding = (agentId: string, accountId?: string) => ({
  agentId,
  match: { channel: 'telegram', ...(accountId && { accountId }) },
})

test.each([
  ['the account has no agent: it gets its own', [], [binding('main', 'default')]],
  ['the user has chosen another agent', [binding('sales', 'default')]],
  ['another agent answers the whole channel', [binding('sales')]],
  ['its agent answers another account', [binding('main', 'second')]],
])('a changed account stays with its agent: %s', async (_, before, after = before) => {
  home.store({ agents: { list: [{ id: 'main' }, { id: 'sales' }] }, bindings: before })
  await save('telegram', { botToken: '12:ab' }, 'default')
  expect(home.stored('bindings')).toEqual(after)
})

test('an account without an agent stays so when its form is saved', async () => {
  home.store({ channels: { telegram: { accounts: { default: { botToken: '12:ab' } } } } })
  await save('telegram', { botToken: '34:cd' }, 'default')
  expect(stored('telegram', 'botToken')).toBe('34:cd')
  expect(home.stored('bindings')).toBeUndefined()
})

test('a bot belongs to one account; only names that are no secret are told', async () => {
  await save('telegram', { botToken: '12:ab' })
  await expect(save('telegram', { botToken: '12:ab ' }, 'sales')).rejects.toThrow(
    'The telegram bot (botToken) is already bound to another agent (account: default). Each agent must use a unique bot.',
  )
  await save('qqbot', { appId: '7' })
  await expect(save('qqbot', { appId: '7' }, 'sales')).rejects.toThrow('The qqbot bot (appId: 7) is')
})

test.each([
  ['telegram', { botToken: 'a' }, { botToken: 'b' }],
  ['slack', { botToken: 'a', appToken: 'a' }, { botToken: 'b', appToken: 'b' }],
])('a deleted account of %s doesn’t come back', async (channelType, first, second) => {
  await save(channelType, first)
  await save(channelType, second, 'sales')
  await deleteChannelAccountConfig(channelType, 'default')
  // With a token beside `accounts` the runtime would connect the bot a second time, as the main agent's.
  const sales = { ...second, enabled: true }
  expect(stored(channelType)).toEqual({ accounts: { sales }, defaultAccount: 'sales', enabled: true })
  await save(channelType, { ...second, name: 'Sales' }, 'sales')
  expect(Object.keys(stored(channelType, 'accounts') as object)).toEqual(['sales'])
  await deleteChannelAccountConfig(channelType, 'sales')
  expect(home.stored('channels')).toEqual({})
})

test('another default account leaves every account as it was', async () => {
  await save('telegram', { botToken: 'a' })
  await save('telegram', { botToken: 'b', allowedUsers: '1' }, 'sales')
  const accounts = stored('telegram', 'accounts')
  await setChannelDefaultAccount('telegram', 'sales')
  expect(stored('telegram')).toEqual({ accounts, defaultAccount: 'sales', enabled: true, botToken: 'a' })
})

test.each([
  ['gets what it lacks from "default"', { token: 'a' }, { token: 'a', allowFrom: ['me'] }],
  [
    'loses what an earlier version has copied from another account',
    { token: 'b', name: 'B' },
    { token: 'a', allowFrom: ['me'], name: 'B' },
  ],
  ['stays as somebody has written it by hand', { token: 'c' }, { token: 'c' }],
])('before a launch the top of a section %s', async (_, top, expected) => {
  const accounts = { default: { token: 'a', allowFrom: ['me'] }, sales: { token: 'b' } }
  home.store({ channels: { discord: { ...top, accounts }, odd: 'text' } })
  await repairChannels()
  expect(home.stored('channels')).toEqual({ discord: { ...expected, accounts }, odd: 'text' })
})

test.each(['whatsapp', 'slack'])('before a launch %s keeps its rules for all accounts', async channelType => {
  const rules = { dmPolicy: 'allowlist', allowFrom: ['+4930'] }
  const section = { ...rules, accounts: { sales: rules, night: { enabled: true } } }
  home.store({ channels: { [channelType]: section } })
  await repairChannels()
  expect(stored(channelType)).toEqual(section)
})

test('the single account of an older version becomes "default"', async () => {
  home.store({ channels: { telegram: { enabled: false, botToken: 'old', allowFrom: ['1'], proxy: 'p' } } })
  await save('telegram', { botToken: 'new' }, 'sales')
  expect(stored('telegram', 'accounts')).toMatchObject({
    default: { botToken: 'old', allowFrom: ['1'], enabled: true },
  })
  expect(stored('telegram')).toMatchObject({ enabled: true, proxy: 'p', botToken: 'old' })
})

test('a channel that is switched off stays off until somebody saves it', async () => {
  await save('telegram', { botToken: 'a' })
  await save('telegram', { botToken: 'b' }, 'sales')
  await setChannelEnabled('telegram', false)
  await deleteChannelAccountConfig('telegram', 'sales')
  expect(stored('telegram', 'enabled')).toBe(false)
  expect(await save('telegram', { botToken: 'a' })).toEqual({ success: true })
  expect(stored('telegram', 'enabled')).toBe(true)
})

test('Telegram’s proxy is that of the application, whichever accounts come and go', async () => {
  const proxy = (server: string, isSaved = false) =>
    syncProxyConfigToOpenClaw(
      { ...DEFAULT_SETTINGS, proxyEnabled: server !== '', proxyServer: server } as never,
      { isSaved },
    )
  await proxy('one:1')
  expect(existsSync(home.at('.openclaw/openclaw.json'))).toBe(false)
  await save('telegram', { botToken: 'a' }, 'sales')
  await proxy('one:1')
  await save('telegram', { botToken: 'b' })
  await proxy('two:2')
  await deleteChannelAccountConfig('telegram', 'default')
  expect(stored('telegram', 'proxy')).toBe('http://two:2')
  expect(stored('telegram', 'accounts')).toEqual({ sales: { botToken: 'a', enabled: true } })
  await proxy('')
  expect(stored('telegram', 'proxy')).toBe('http://two:2')
  await proxy('', true)
  expect(stored('telegram')).not.toHaveProperty('proxy')
})

test('a proxy that is switched off doesn’t come back from a former one in the account “default”', async () => {
  const accounts = { default: { botToken: 'a', proxy: 'http://former:1' } }
  home.store({ channels: { telegram: { botToken: 'a', proxy: 'http://latest:1', accounts } } })
  await syncProxyConfigToOpenClaw(DEFAULT_SETTINGS as never, { isSaved: true })
  await repairChannels()
  expect(home.read('.openclaw/openclaw.json')).not.toContain('proxy')
})

test.each([
  ['is switched on', ['', 'one:1']],
  ['changes', ['one:1', 'two:2']],
])('a proxy that the user has given one bot by hand stays when the application’s %s', async (_, servers) => {
  const own = { botToken: 'a', proxy: 'socks5://own:1' }
  home.store({ channels: { telegram: { accounts: { default: own } } } })
  for (const proxyServer of servers) {
    const settings = { ...DEFAULT_SETTINGS, proxyEnabled: proxyServer !== '', proxyServer } as never
    await syncProxyConfigToOpenClaw(settings, { isSaved: proxyServer !== '' })
    await repairChannels()
  }
  const proxy = `http://${servers.at(-1)}`
  expect(stored('telegram')).toEqual({ botToken: 'a', proxy, accounts: { default: own } })
})

test('a copy of the application’s proxy in the account “default” goes before it is a former one', async () => {
  const account = { botToken: 'a', proxy: 'http://one:1' }
  home.store({ channels: { telegram: { ...account, accounts: { default: account } } } })
  const settings = { ...DEFAULT_SETTINGS, proxyEnabled: true }
  await syncProxyConfigToOpenClaw({ ...settings, proxyServer: 'one:1' } as never)
  await syncProxyConfigToOpenClaw({ ...settings, proxyServer: 'two:2' } as never, { isSaved: true })
  expect(home.read('.openclaw/openclaw.json')).not.toContain('one:1')
})

test('a new Discord bot answers on its server, when somebody addresses it', async () => {
  await save('discord', { token: 't', guildId: '1', channelId: '' })
  const channels = { '*': { requireMention: true } }
  const rules = { users: ['*'], requireMention: true, channels }
  expect(stored('discord', 'accounts', 'default')).toEqual({
    token: 't',
    enabled: true,
    groupPolicy: 'allowlist',
    guilds: { 1: rules },
    dm: { enabled: false },
  })
  expect(await getChannelFormValues('discord')).toEqual({ token: 't', guildId: '1' })
  await save('discord', { guildId: '2', channelId: '5' })
  expect(stored('discord', 'accounts', 'default', 'guilds')).toEqual({
    2: { ...rules, channels: { 5: channels['*'] } },
  })
})

test.each([
  ['nothing', {}, '', ''],
  ['the channel', { channelId: 'talk' }, 'news', 'talk'],
  ['the channel to any', { channelId: ' ' }, 'news', '*'],
  ['the server', { guildId: 'club' }, 'home', 'club'],
])('a Discord form that changes %s leaves all else as the user wrote it', async (_, changes, from, to) => {
  const server = { users: ['7'], channels: { news: { requireMention: false }, help: {} } }
  const account = { token: 't', dm: { enabled: true }, guilds: { home: server, work: {} }, enabled: true }
  home.store({ channels: { discord: { accounts: { default: account } } } })
  const form = await getChannelFormValues('discord')
  expect(form).toEqual({ token: 't', guildId: 'home', channelId: 'news' })
  await save('discord', { ...form, ...changes })
  const found = JSON.stringify(stored('discord', 'accounts', 'default'))
  expect(found).toBe(JSON.stringify(account).replace(from, to))
})

test.each([
  [undefined, { botId: 'b' }, { dmPolicy: 'open', allowFrom: ['*'] }],
  [{ dmPolicy: 'pairing' }, { botId: 'b' }, { dmPolicy: 'pairing' }],
  [{ allowFrom: ['7'] }, { botId: 'b' }, { allowFrom: ['7'] }],
  [{ allowFrom: ['7'] }, { dmPolicy: 'open' }, { dmPolicy: 'open', allowFrom: ['7', '*'] }],
])('who may write to a bot: %j and the form %j give %j', async (account, form, policy) => {
  home.write('.openclaw/extensions/wecom/openclaw.plugin.json', { id: 'wecom' })
  home.store(account ? { channels: { wecom: { accounts: { default: account } } } } : {})
  await save('wecom', form)
  const { botId: _, enabled: __, ...found } = stored('wecom', 'accounts', 'default') as JsonObject
  expect(found).toEqual(policy)
})

test('a plugin is allowed once, also where older versions kept a list of paths or another name', async () => {
  home.store({ plugins: ['/mine'] })
  await save('qqbot', { appId: '1' })
  const plugins = {
    load: ['/mine'],
    enabled: true,
    allow: ['openclaw-qqbot', 'qqbot'],
    entries: { 'openclaw-qqbot': { enabled: true } },
  }
  expect(home.stored('plugins')).toEqual(plugins)
  home.store({ plugins: { allow: ['qqbot', 'other'], entries: { qqbot: {} } } })
  await save('qqbot', { appId: '1' })
  expect(home.stored('plugins')).toMatchObject({ allow: ['other', 'openclaw-qqbot', 'qqbot'] })
  expect(home.stored('plugins', 'entries')).not.toHaveProperty('qqbot')
})

test('a list of plugins that begins with a channel’s leaves the runtime what it has loaded', async () => {
  const standard = { id: 'memory', enabledByDefault: true }
  home.write('node_modules/openclaw/dist/extensions/memory/openclaw.plugin.json', standard)
  home.write('.openclaw/extensions/wecom/openclaw.plugin.json', { id: 'wecom' })
  home.write('.openclaw/credentials/whatsapp/default/creds.json', {})
  await save('telegram', { botToken: 'a' })
  await save('discord', { token: 'b' })
  await setChannelEnabled('discord', false)
  await save('wecom', { botId: 'c' })
  expect(home.stored('plugins', 'allow')).toEqual(['wecom', 'telegram', 'whatsapp', 'memory'])
})

test('a list of plugins takes up the runtime’s own channels, too, but isn’t begun for them', async () => {
  await save('telegram', { botToken: 'a' })
  expect(home.stored()).not.toHaveProperty('plugins')
  home.store({ plugins: { allow: ['other'] } })
  home.write('.openclaw/credentials/whatsapp/default/creds.json', {})
  for (const channelType of ['telegram', 'telegram', 'whatsapp']) await save(channelType, { enabled: true })
  expect(home.stored('plugins', 'allow')).toEqual(['other', 'telegram', 'whatsapp'])
})

test.each([
  ['a channel named like what all objects share', {}, '__proto__', 'default', 'no valid name'],
  ['an account named so', {}, 'telegram', '__proto__', 'no valid name'],
  ['a list of channels', { channels: ['telegram'] }, 'telegram', 'default', '"channels"'],
  ['a list of accounts', { channels: { telegram: { accounts: [1] } } }, 'telegram', 'default', '.accounts"'],
])('%s is refused, and the file stays as it is', async (_what, config, channelType, accountId, refusal) => {
  home.store(config)
  await expect(save(channelType, { enabled: true }, accountId)).rejects.toThrow(refusal)
  expect(home.stored()).toEqual(config)
  expect({}).not.toHaveProperty('enabled')
})

test('phones that an earlier version has paired are named to the runtime at the next launch', async () => {
  for (const id of ['default', 'sales']) home.write(`.openclaw/credentials/whatsapp/${id}/creds.json`, {})
  home.store({})
  await repairChannels()
  const once = home.read('.openclaw/openclaw.json')
  await repairChannels()
  expect(home.read('.openclaw/openclaw.json')).toBe(once)
  expect(stored('whatsapp', 'accounts')).toEqual({ default: { enabled: true }, sales: { enabled: true } })
})

test('each WhatsApp account can be signed out, and the last one takes the channel with it', async () => {
  const credentials = '.openclaw/credentials/whatsapp'
  for (const id of ['default', 'sales']) home.write(`${credentials}/${id}/creds.json`, {})
  await save('whatsapp', { enabled: true }, 'sales')
  // The runtime looks for "default" alone, unless others are named.
  expect(stored('whatsapp')).toEqual({ accounts: { default: { enabled: true }, sales: { enabled: true } } })
  await deleteChannelAccountConfig('whatsapp', 'sales')
  expect(existsSync(home.at(`${credentials}/sales`))).toBe(false)
  expect(home.stored('plugins', 'entries')).toEqual({ whatsapp: { enabled: true } })
  await expect(deleteChannelAccountConfig('whatsapp', '..')).rejects.toThrow('no WhatsApp account')
  await deleteChannelAccountConfig('whatsapp', 'default')
  expect(home.stored()).not.toHaveProperty('plugins')

  home.write(`${credentials}/default/creds.json`, {})
  await deleteChannel(gateway, 'whatsapp')
  expect(existsSync(home.at(credentials))).toBe(false)
})

test('a channel isn’t said to be gone from a configuration that can’t be read', async () => {
  home.write('.openclaw/credentials/whatsapp/default/creds.json', {})
  home.write('.openclaw/openclaw.json', '{"channels": {"telegram": {"botToken": "12:ab"}},}')
  await expect(deleteChannel(gateway, 'telegram')).rejects.toThrow('holds no valid JSON')
  await expect(deleteChannelAccountConfig('telegram', 'default')).rejects.toThrow('holds no valid JSON')
  await expect(deleteChannelAccountConfig('whatsapp', 'default')).rejects.toThrow('holds no valid JSON')
  await expect(deleteChannel(gateway, 'whatsapp')).rejects.toThrow('holds no valid JSON')
  expect(existsSync(home.at('.openclaw/credentials/whatsapp/default/creds.json'))).toBe(true)
})
