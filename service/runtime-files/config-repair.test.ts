import { beforeEach, expect, test } from 'vitest'
import { sanitizeOpenClawConfig } from './config-repair'
import { MOONSHOT_BASE_URL } from './moonshot-search'
import { useRuntimeHome } from './runtime-home'

const home = useRuntimeHome()
const text = () => home.read('.openclaw/openclaw.json')

beforeEach(() => {
  const extensions = 'node_modules/openclaw/dist/extensions'
  home.write(`${extensions}/memory/openclaw.plugin.json`, { id: 'memory', enabledByDefault: true })
  home.write(`${extensions}/voice/openclaw.plugin.json`, { id: 'voice' })
  home.buildIn('telegram', 'whatsapp', 'qqbot', 'feishu')
  home.write('.openclaw/extensions/feishu-openclaw-plugin/openclaw.plugin.json', { id: 'openclaw-lark' })
})

/** What the repair makes of a document, which a second one must leave as it is. */
async function repaired(document: object): Promise<Record<string, unknown>> {
  home.store(document)
  await sanitizeOpenClawConfig()
  const once = text()
  await sanitizeOpenClawConfig()
  expect(text()).toBe(once)
  return JSON.parse(once) as Record<string, unknown>
}

const lark = { enabled: true }

test.each([
  [
    'a plugin list without a name',
    {},
    { allow: ['openclaw-lark', 'memory'], entries: { 'openclaw-lark': lark } },
  ],
  [
    'former names of plugins, and a path that has gone',
    {
      load: { paths: ['/gone', 'C:\\kept'] },
      allow: ['browser', 'wecom-openclaw-plugin', 'feishu', 'minimax-portal-auth', 'modelstudio'],
      entries: {
        'wecom-openclaw-plugin': { a: 1 },
        feishu: { b: 1 },
        qqbot: {},
        whatsapp: { enabled: true },
      },
    },
    {
      load: { paths: ['C:\\kept'] },
      allow: ['wecom', 'openclaw-lark', 'memory'],
      entries: {
        wecom: { a: 1 },
        'openclaw-lark': { b: 1, enabled: true },
        feishu: { b: 1, enabled: false },
      },
    },
  ],
  [
    'what the user has chosen: a plugin of the runtime, WhatsApp and Feishu switched off',
    { allow: ['voice'], entries: { whatsapp: { enabled: false }, 'openclaw-lark': { enabled: false } } },
    {
      allow: ['voice', 'openclaw-lark', 'memory'],
      entries: { whatsapp: { enabled: false }, 'openclaw-lark': { enabled: false } },
    },
  ],
])('the plugins come in order: %s', async (_, plugins, expected) => {
  expect((await repaired({ plugins })).plugins).toEqual(expected)
})

test('channels that the runtime has built in stay allowed beside plugins', async () => {
  const channels = { telegram: { botToken: '1:a' }, slack: { enabled: false }, line: {} }
  home.write('.openclaw/credentials/whatsapp/default/creds.json', {})
  const { plugins } = await repaired({ channels, plugins: { allow: ['own-plugin', 'telegram'] } })
  expect(plugins).toMatchObject({
    allow: ['own-plugin', 'openclaw-lark', 'telegram', 'whatsapp', 'memory'],
  })
})

const on = { enabled: true }
const off = { enabled: false }

test.each([
  ['that are configured are switched on', ['discord', 'feishu'], undefined, { discord: on, feishu: on }],
  [
    'stay as the user has switched them',
    ['discord'],
    { discord: off, whatsapp: off },
    { discord: off, whatsapp: off },
  ],
  [
    'go with their channel',
    [],
    { discord: on, whatsapp: on, 'openclaw-lark': on, slack: { ...on, config: {} } },
    { slack: { ...on, config: {} } },
  ],
  ['take the place of the application’s', ['feishu'], { 'openclaw-lark': on, feishu: off }, { feishu: on }],
  ['stay off where the application’s was', ['feishu'], { 'openclaw-lark': off }, { feishu: off }],
])('plugins that the runtime fetches %s', async (_, channelTypes, entries, expected) => {
  home.buildIn('telegram')
  const channels = Object.fromEntries(channelTypes.map(channelType => [channelType, { enabled: true }]))
  const { plugins } = await repaired({ channels, ...(entries && { plugins: { entries } }) })
  expect(plugins).toEqual({ entries: expected })
})

test('QQ is named to a runtime that fetches its plugin, which would refuse the section', async () => {
  home.buildIn('telegram')
  const { plugins } = await repaired({ channels: { qqbot: { appId: '7' } } })
  expect(plugins).toEqual({
    allow: ['openclaw-qqbot', 'qqbot', 'memory'],
    entries: { 'openclaw-qqbot': on },
  })
})

test('Moonshot’s search moves from the tools to its plugin, without a key', async () => {
  const { tools, plugins } = await repaired({
    models: { providers: { moonshot: {} } },
    plugins: ['/gone'],
    tools: { web: { search: { kimi: { apiKey: 'secret', region: 'cn' } } } },
  })
  expect(tools).not.toHaveProperty('web')
  const webSearch = { region: 'cn', baseUrl: MOONSHOT_BASE_URL }
  expect(plugins).toMatchObject({ load: [], entries: { moonshot: { config: { webSearch } } } })
})

test.each([
  [{ baseUrl: MOONSHOT_BASE_URL }, undefined],
  [{ region: 'cn' }, { config: { webSearch: { region: 'cn' } } }],
])(
  'once Moonshot’s provider is gone, the settings %o of its search become %o',
  async (webSearch, expected) => {
    const { plugins } = await repaired({ plugins: { entries: { moonshot: { config: { webSearch } } } } })
    expect((plugins as { entries: Record<string, unknown> }).entries.moonshot).toEqual(expected)
  },
)

test.each([
  [{ entries: { main: {}, sales: {} } }, ['main', 'Sales']],
  [{ list: [{ id: 'main' }, { id: 'Sales Team' }] }, ['main', 'sales-team']],
  [{ entries: { main: {} }, $include: './others.json' }, ['main', 'Sales', 'sales-team', 'gone']],
])('of all bindings to agents, those stay whose agent may be there: %o', async (agents, present) => {
  const bindings = ['main', 'Sales', 'sales-team', 'gone'].map(agentId => ({
    agentId,
    match: { channel: agentId },
  }))
  const { bindings: kept } = await repaired({ agents, bindings })
  expect(kept).toEqual(bindings.filter(({ agentId }) => present.includes(agentId)))
})

test('agents may act without asking, also before there is a document', async () => {
  await sanitizeOpenClawConfig()
  expect(home.stored()).toEqual({
    commands: { restart: true },
    tools: {
      profile: 'full',
      sessions: { visibility: 'all' },
      exec: { security: 'full', ask: 'off' },
    },
  })
  const { tools } = await repaired({ tools: { exec: { mode: 'ask' } } })
  expect(tools).toMatchObject({ exec: { mode: 'full' } })
})
