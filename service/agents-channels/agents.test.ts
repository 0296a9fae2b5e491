import { existsSync, mkdirSync, readdirSync, rmdirSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import {
  assignChannelAccountToAgent,
  assignChannelToAgent,
  clearChannelBinding,
  createAgent,
  deleteAgent,
  removeChannelFromAgent,
  removeFoldersOfDeletedAgents,
  updateAgentName,
} from './agents'
import { listAgentsSnapshot } from './agents-snapshot'
import { useRuntimeHome } from '../runtime-files/runtime-home'

const home = useRuntimeHome()
const gateway = {
  getStatus: () => ({ state: 'stopped', port: 1 }) as const,
  restart: vi.fn<() => Promise<void>>(),
}
const idsOf = ({ agents }: Awaited<ReturnType<typeof listAgentsSnapshot>>) => agents.map(({ id }) => id)
const accountsOf = (channelType: string) =>
  Object.keys(home.stored('channels', channelType, 'accounts') as object)
const telegram = (...ids: string[]) => ({
  telegram: { accounts: Object.fromEntries(ids.map(id => [id, { botToken: id }])) },
})

test.each([
  ['Main', 'agent'],
  ['Default', 'agent'],
  ['  ', 'agent'],
  ['007', 'agent'],
  ['小明', 'agent'],
  ['_Zoë  Müller- ', 'zoe-muller'],
  ['../../etc', 'etc'],
  ['a'.repeat(300), 'a'.repeat(64)],
])('an agent named "%s" gets the id %s', async (name, id) => {
  home.write('.openclaw/agents/taken/sessions.json', {})
  expect(idsOf(await createAgent(name))).toEqual(['main', id])
  expect(idsOf(await createAgent(name)).at(-1)).toBe(`${id}-2`)
  expect(idsOf(await createAgent('Taken')).at(-1)).toBe('taken-2')
})

test('a new agent gets the keys of the main one, and its workspace only when asked', async () => {
  home.write('.openclaw/agents/main/agent/auth-profiles.json', 'keys')
  home.write('.openclaw/workspace/SOUL.md', 'soul')
  home.write('.openclaw/workspace/notes.md', 'notes')
  home.write('.openclaw/workspace-heir/SOUL.md', 'own soul')
  await createAgent('Plain')
  await createAgent('Heir', { inheritWorkspace: true })
  await createAgent('Twin', { inheritWorkspace: true })
  expect(home.read('.openclaw/agents/plain/agent/auth-profiles.json')).toBe('keys')
  expect(existsSync(home.at('.openclaw/workspace-plain/SOUL.md'))).toBe(false)
  expect(home.read('.openclaw/workspace-heir/SOUL.md')).toBe('own soul')
  expect(home.read('.openclaw/workspace-twin/SOUL.md')).toBe('soul')
  expect(existsSync(home.at('.openclaw/workspace-twin/notes.md'))).toBe(false)
})

test('a creation that fails leaves nothing of its own, and the next one gets the id', async () => {
  home.write('.openclaw/workspace/SOUL.md', 'soul')
  home.write('.openclaw/workspace-heir/notes.md', 'notes')
  // With a folder in its place, the configuration can't be written.
  mkdirSync(home.at('.openclaw/openclaw.json'))
  for (const name of ['Sales', 'Heir']) {
    await expect(createAgent(name, { inheritWorkspace: true })).rejects.toThrow('openclaw.json')
  }
  expect(existsSync(home.at('.openclaw/workspace-sales'))).toBe(false)
  expect(home.read('.openclaw/workspace-heir/notes.md')).toBe('notes')
  rmdirSync(home.at('.openclaw/openclaw.json'))
  expect(idsOf(await createAgent('Sales'))).toEqual(['main', 'sales'])
})

test.each([
  ['by their ids', { entries: {} }, ['entries', 'ownership', 'defaults']],
  ['in a list', { list: {} }, ['list']],
])('the first agents are written as the runtime keeps them: %s', async (_, properties, keys) => {
  const schema = JSON.stringify({ properties: { agents: { properties } } })
  home.write('node_modules/openclaw/openclaw.mjs', `console.log(process.argv[2] === 'config' && '${schema}')`)
  expect(idsOf(await createAgent('Sales'))).toEqual(['main', 'sales'])
  expect(Object.keys(home.stored('agents') as object)).toEqual(keys)
})

test('agents that are kept by their ids stay in their workspaces, and the default one stays the default', async () => {
  home.store({ agents: { entries: { main: { model: 'a/b' } } } })
  await createAgent('Sales')
  expect(await updateAgentName('sales', '客服 😀')).toMatchObject({ defaultAgentId: 'main' })
  const folders = { workspace: '~/.openclaw/workspace-sales', agentDir: '~/.openclaw/agents/sales/agent' }
  expect(home.stored('agents')).toEqual({
    entries: {
      main: { model: 'a/b', workspace: '~/.openclaw/workspace' },
      sales: { name: '客服 😀', ...folders },
    },
    ownership: 'explicit',
    defaults: { systemAgent: { agentId: 'main' } },
  })
})

test.each([
  [{}, '~/.openclaw/workspace-main'],
  [{ workspace: '~/all' }, '~/all/main'],
])('the last of several agents that name no workspace stays in its own: %o', async (defaults, workspace) => {
  const entries = { main: {}, sales: {} }
  home.store({
    agents: { ownership: 'explicit', entries, defaults: { ...defaults, systemAgent: { agentId: 'main' } } },
  })
  await deleteAgent(gateway, 'sales')
  expect(home.stored('agents', 'entries')).toEqual({ main: { workspace } })
})

test('nothing is left of a deleted agent in a configuration that may name only present ones', async () => {
  const post = { agentId: 'sales' }
  const agents = {
    ownership: 'explicit',
    entries: { help: {}, sales: {} },
    defaults: { systemAgent: post, heartbeat: { every: '1h', ...post } },
  }
  const bindings = [
    { agentId: 'Sales', match: { channel: 'telegram', peer: { kind: 'direct', id: '7' } } },
    { agentId: 'help', match: { channel: 'telegram' } },
  ]
  const broadcast = {
    strategy: 'parallel',
    'telegram:7': ['help', 'sales'],
    'slack:C': { agents: ['sales'] },
  }
  home.store({ agents, bindings, broadcast, talk: post })
  expect(await deleteAgent(gateway, 'sales')).toMatchObject({ defaultAgentId: 'help' })
  expect(home.stored()).toMatchObject({
    agents: {
      entries: { help: {} },
      defaults: { systemAgent: { agentId: 'help' }, heartbeat: { every: '1h' } },
    },
    bindings: [{ agentId: 'help' }],
    broadcast: { strategy: 'parallel', 'telegram:7': ['help'], 'slack:C': { agents: [] } },
  })
  expect(home.read('.openclaw/openclaw.json')).not.toMatch(/sales/i)

  await deleteAgent(gateway, 'help')
  expect(home.stored('agents', 'entries')).toEqual({ main: {} })
})

test('an edit keeps what else is said of an agent', async () => {
  home.store({ agents: { defaults: { model: 'a/b' }, list: [{ id: 'sales', tools: { a: 1 } }] } })
  await updateAgentName('sales', ' Sales ')
  expect(home.stored('agents')).toEqual({
    defaults: { model: 'a/b' },
    list: [{ id: 'sales', name: 'Sales', tools: { a: 1 } }],
  })
  await expect(updateAgentName('main', 'x')).rejects.toThrow('Agent "main" not found')
})

test('agents that are written as an object are kept; an empty one counts as missing', async () => {
  const agents = { defaults: { model: 'a/b' }, list: { sales: { id: 'sales' } } }
  home.store({ agents })
  await expect(createAgent('Support')).rejects.toThrow('"agents.list" in openclaw.json holds something else')
  expect(home.stored()).toEqual({ agents })
  for (const list of [null, {}]) {
    home.store({ agents: { list } })
    expect(idsOf(await createAgent('Support'))).toEqual(['main', expect.stringContaining('support')])
  }
})

test('a deleted agent takes its own accounts, bindings and folders along, and nobody else’s', async () => {
  home.store({
    agents: { list: [{ id: 'sales', default: true }, { id: 'help' }] },
    channels: { ...telegram('default', 'sales', 'shop'), slack: { accounts: { sales: { a: 1 }, x: {} } } },
    bindings: [
      { agentId: 'Sales', match: { channel: 'telegram', accountId: 'sales' } },
      { agentId: 'help', match: { channel: 'slack', accountId: 'sales' } },
      { agentId: 'sales', match: { channel: 'telegram', peer: '7' } },
    ],
  })
  home.write('.openclaw/agents/sales/sessions/1.jsonl', '')
  home.write('.openclaw/workspace-sales/notes.md', '')
  const { agents, defaultAgentId } = await deleteAgent(gateway, 'sales')
  expect(agents).toMatchObject([{ id: 'help', isDefault: true, channelTypes: ['telegram', 'slack'] }])
  expect(defaultAgentId).toBe('help')
  expect(accountsOf('telegram')).toEqual(['default', 'shop'])
  expect(accountsOf('slack')).toEqual(['sales', 'x'])
  expect(home.stored('bindings')).toHaveLength(2)
  expect(readdirSync(home.at('.openclaw/agents/sales'))).toEqual([])
  expect(existsSync(home.at('.openclaw/workspace-sales'))).toBe(false)
  expect(gateway.restart).not.toHaveBeenCalled()
  await expect(deleteAgent(gateway, 'main')).rejects.toThrow('The main agent cannot be deleted')
})

test('an emptied list of bindings stays after the deletion of an agent', async () => {
  const bindings = [{ agentId: 'sales', match: { channel: 'telegram' } }]
  home.store({ agents: { list: [{ id: 'main' }, { id: 'sales' }] }, bindings })
  await deleteAgent(gateway, 'sales')
  expect(home.stored('bindings')).toEqual([])
})

test('a workspace is deleted only when no gateway works in it, and no other agent', async () => {
  await createAgent('Sales')
  await createAgent('Help')
  // A restart that comes too soon after another is put off, and counts as done.
  const restart = vi
    .fn<() => Promise<void>>()
    .mockReturnValueOnce(new Promise(() => {}))
    .mockResolvedValue()
  const running = { getStatus: () => ({ state: 'running', port: 1 }) as const, restart }
  await deleteAgent(running, 'sales')
  expect(idsOf(await deleteAgent(running, 'help'))).toEqual(['main'])
  expect(idsOf(await createAgent('Sales'))).toEqual(['main', 'sales-2'])
  const workspaces = () => readdirSync(home.at('.openclaw')).filter(name => name.startsWith('workspace-'))
  expect(workspaces()).toEqual(['workspace-help', 'workspace-sales', 'workspace-sales-2'])

  const heir = { id: 'heir', workspace: '~/.openclaw/workspace-help' }
  home.store({ agents: { list: [{ id: 'main' }, heir, { id: 'sales-2' }] } })
  home.write('.openclaw/agents/sales/agent/openclaw-agent.sqlite', 'written by the gateway as it ended')
  await removeFoldersOfDeletedAgents()
  expect(workspaces()).toEqual(['workspace-help', 'workspace-sales-2'])
  expect(readdirSync(home.at('.openclaw/agents/sales'))).toEqual([])
  // The runtime would take another agent of that id for the deleted one.
  expect(idsOf(await createAgent('Sales'))).toContain('sales-3')
})

test('a deleted agent that somebody writes down again keeps its folders from then on', async () => {
  await createAgent('Sales')
  const restart = vi.fn<() => Promise<void>>().mockResolvedValue()
  await deleteAgent({ getStatus: () => ({ state: 'running', port: 1 }), restart }, 'sales')
  // The runtime's own folders bear its id in small letters.
  home.store({ agents: { list: [{ id: 'Sales', workspace: '~/.openclaw/workspace-sales' }] } })
  home.write('.openclaw/agents/sales/agent/openclaw-agent.sqlite', 'new talks')
  await removeFoldersOfDeletedAgents()
  home.store({})
  await removeFoldersOfDeletedAgents()
  expect(home.read('.openclaw/agents/sales/agent/openclaw-agent.sqlite')).toBe('new talks')
  expect(existsSync(home.at('.openclaw/workspace-sales'))).toBe(true)
})

test('folders outside the runtime’s are nobody’s to delete', async () => {
  home.write('work/notes.md', '')
  home.write('.openclaw/agents/keep', '')
  home.store({ agents: { list: [{ id: 'main' }, { id: 'a', workspace: '~/work' }, { id: '..' }] } })
  await deleteAgent(gateway, 'a')
  await deleteAgent(gateway, '..')
  expect(existsSync(home.at('work/notes.md'))).toBe(true)
  expect(existsSync(home.at('.openclaw/agents/keep'))).toBe(true)
})

test('an agent answers one account of a channel, and an account has one agent', async () => {
  const own = { agentId: 'a', match: { channel: 'telegram', guildId: '7' } }
  home.store({
    agents: { list: [{ id: 'main' }, { id: 'a' }, { id: 'b' }] },
    channels: telegram('default', 'a', 'x'),
    bindings: [own, { agentId: 'main', match: { channel: 'telegram' } }],
  })
  expect((await listAgentsSnapshot()).channelAccountOwners).toEqual({ 'telegram:default': 'main' })
  await assignChannelToAgent('a', 'telegram')
  await assignChannelAccountToAgent('a', 'telegram', 'x')
  expect((await listAgentsSnapshot()).channelAccountOwners).toEqual({ 'telegram:x': 'a' })
  const { channelOwners } = await assignChannelAccountToAgent('b', 'telegram', 'x')
  expect(channelOwners).toEqual({ telegram: 'b' })
  await clearChannelBinding('telegram')
  await removeChannelFromAgent('b', 'telegram')
  expect(accountsOf('telegram')).toEqual(['default', 'a'])
  expect(home.stored('bindings')).toEqual([own])
  await expect(assignChannelAccountToAgent('b', 'telegram', '')).rejects.toThrow('accountId is required')
})

test('a summary names the model and the session of an agent', async () => {
  const primary = 'openrouter/moonshot/kimi'
  home.store({
    agents: { defaults: { model: { primary } }, list: [{ id: 'Sales' }, { id: 'b', model: 'openai/gpt' }] },
    session: { mainKey: ' Work ' },
  })
  expect((await listAgentsSnapshot()).agents).toMatchObject([
    { modelDisplay: 'kimi', inheritedModel: true, mainSessionKey: 'agent:sales:work' },
    { modelDisplay: 'gpt', inheritedModel: false, workspace: '~/.openclaw/workspace-b' },
  ])
})
