import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sanitizeOpenClawConfig } from './config-repair'
import { MOONSHOT_BASE_URL } from './moonshot-search'

let home: string
const path = () => join(home, '.openclaw', 'openclaw.json')

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'home-'))
  vi.stubEnv('HOME', home)
  vi.stubEnv('USERPROFILE', home)
  vi.stubEnv('TERNWICK_REPO_ROOT', home)
  installPlugin('node_modules/openclaw/dist/extensions/memory', { id: 'memory', enabledByDefault: true })
  installPlugin('node_modules/openclaw/dist/extensions/voice', { id: 'voice' })
})

afterEach(() => {
  rmSync(home, { recursive: true })
  vi.unstubAllEnvs()
})

function installPlugin(folder: string, manifest: object): void {
  mkdirSync(join(home, folder), { recursive: true })
  writeFileSync(join(home, folder, 'openclaw.plugin.json'), JSON.stringify(manifest))
}

/** What the repair makes of a document, which a second one must leave as it is. */
async function repaired(document: object): Promise<Record<string, unknown>> {
  mkdirSync(join(home, '.openclaw'), { recursive: true })
  writeFileSync(path(), JSON.stringify(document))
  await sanitizeOpenClawConfig()
  const text = readFileSync(path(), 'utf8')
  await sanitizeOpenClawConfig()
  expect(readFileSync(path(), 'utf8')).toBe(text)
  return JSON.parse(text) as Record<string, unknown>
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
  const { plugins } = await repaired({ channels, plugins: { allow: ['own-plugin', 'telegram'] } })
  expect(plugins).toMatchObject({ allow: ['own-plugin', 'openclaw-lark', 'telegram', 'memory'] })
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

test('the top of a channel’s section gets what it lacks from the account that it mirrors', async () => {
  const accounts = { default: { token: 'a', allowFrom: ['me'] }, sales: { token: 'b' } }
  const { channels } = await repaired({
    channels: { line: { token: 'a', accounts }, slack: { token: 'b', accounts }, odd: 'text' },
  })
  expect(channels).toEqual({
    line: { token: 'a', allowFrom: ['me'], accounts },
    slack: { token: 'b', accounts },
    odd: 'text',
  })
})

test('agents may act without asking, also before there is a document', async () => {
  await sanitizeOpenClawConfig()
  expect(JSON.parse(readFileSync(path(), 'utf8'))).toEqual({
    commands: { restart: true },
    tools: {
      profile: 'full',
      sessions: { visibility: 'all' },
      exec: { security: 'full', ask: 'off' },
    },
  })
})
