/*
 * Checks the deployment of preset agents by running it on files in a runtime home and comparing
 * what is on disk afterwards. A test writes a manifest and often template files for the agent
 * 'dock', may put things of the user's beside them, and then deploys. Tests that deploy more than
 * once rely on the records of the run before, so their steps must stay in order.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { JsonObject } from '../core/json-object'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { ensureLobsterPoolDeployed } from './lobster-pool'

const home = useRuntimeHome()
const deploy = () => ensureLobsterPoolDeployed(home.at('resources'))
const offer = (...lobsters: JsonObject[]) => home.write('resources/lobster-pool/manifest.json', { lobsters })
const template = (path: string, content: string) =>
  home.write(`resources/lobster-pool/lobsters/dock/workspace/${path}`, content)
const inWorkspace = (path: string) => `.openclaw/workspace-dock/${path}`
const agents = () => home.stored('agents', 'list') as JsonObject[]

/** Every file below the runtime's folder, without the time of the last deployment. */
function everything(folder = home.at('.openclaw')): Record<string, string> {
  // Empty folders and links are not regular files, so a difference in them doesn't show when two
  // snapshots are compared.
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(one => one.isFile())
  // writeRecord puts the current time into a record at each deployment, so without this two equal
  // states would differ.
  const read = (path: string) => readFileSync(path, 'utf8').replace(/"syncedAt": ".+"/, '')
  return Object.fromEntries(files.map(one => join(one.parentPath, one.name)).map(path => [path, read(path)]))
}

test('a preset agent joins the main one with a workspace of its own, and a second start changes nothing', async () => {
  // Three of the four must be passed over: one is switched off, one has a blank id, and '../up'
  // would lead out of a folder that is named after the id.
  offer({ id: 'dock', name: ' Dock 4 ' }, { id: 'off', enabled: false }, { id: ' ' }, { id: '../up' })
  template('AGENTS.md', 'You watch the dock.')
  expect(await deploy()).toMatchObject({ deployedLobsterIds: ['dock'], managedAgentIds: ['dock'] })
  expect(agents()).toEqual([
    expect.objectContaining({ id: 'main', workspace: '~/.openclaw/workspace', default: false }),
    {
      id: 'dock',
      name: 'Dock 4',
      workspace: '~/.openclaw/workspace-dock',
      agentDir: '~/.openclaw/agents/dock/agent',
      default: true,
    },
  ])
  expect(home.read(inWorkspace('AGENTS.md'))).toBe('You watch the dock.')
  expect(existsSync(home.at('.openclaw/agents/dock/sessions'))).toBe(true)

  const before = everything()
  await Promise.all([deploy(), deploy()])
  expect(everything()).toEqual(before)
})

test.each([
  ['the one that is marked', [{ id: 'a' }, { id: 'b', default: true }, { id: 'c', default: true }], 'b'],
  ['else the one that is the main agent', [{ id: 'a' }, { id: 'b', targetAgentId: 'main' }], 'main'],
  ['else the first', [{ id: 'a' }, { id: 'b' }], 'a'],
])('the default agent is %s', async (_, lobsters, id) => {
  offer(...lobsters)
  // The user's own agent holds the mark at first. Since just one id is expected below, it has to
  // lose the mark to a preset agent.
  home.store({ agents: { list: [{ id: 'mine', default: true }] } })
  await deploy()
  expect(
    agents()
      .filter(agent => agent.default)
      .map(agent => agent.id),
  ).toEqual([id])
})

test('a preset agent that no longer ships is removed with its bindings; other agents stay', async () => {
  // 'odd' isn't an agent and is dropped from the list. The binding for 'dock' is there before the
  // agent, so that its removal can be seen later.
  home.store({
    agents: { list: [{ id: 'main', model: 'm' }, { id: 'mine' }, 'odd'] },
    bindings: ['dock', 'main', 'mine'].map(agentId => ({ agentId, match: { channel: agentId } })),
  })
  // 'boss' takes over the existing 'main': the entry gets its name and keeps the model 'm', and
  // its workspace becomes the shared default.
  offer({ id: 'dock' }, { id: 'boss', targetAgentId: 'main', workspaceTarget: '~/boss' })
  await deploy()
  expect(agents()).toMatchObject([{ id: 'main', name: 'boss', model: 'm' }, { id: 'mine' }, { id: 'dock' }])
  expect(home.stored('agents', 'defaults')).toEqual({ workspace: '~/boss' })

  // The record now names 'dock' and 'main'. Just 'dock' goes, since the main agent has to outlast
  // the preset that shaped it.
  offer()
  await deploy()
  expect(agents().map(({ id }) => id)).toEqual(['main', 'mine'])
  expect(home.stored('bindings')).toMatchObject([{ agentId: 'main' }, { agentId: 'mine' }])
})

test('a preset agent can’t change keys, channels and skills’ settings in the configuration', async () => {
  offer({ id: 'dock', openclawPatch: 'dock.json' }, { id: 'other', openclawPatch: 'absent.json' })
  // A null asks for a key to be removed: that works for tools.exec, but channels is protected and
  // stays. The patch's auth and skills.entries are ignored as well, while skills.load and
  // tools.profile get through.
  home.write('resources/lobster-pool/dock.json', {
    auth: { profiles: {} },
    channels: null,
    skills: { entries: { mail: {} }, load: { watch: true } },
    tools: { profile: 'full', exec: null },
  })
  const skills = { entries: { mail: { apiKey: 'k' } } }
  home.store({ channels: { telegram: {} }, skills, tools: { exec: { ask: 'off' }, sessions: {} } })
  await deploy()
  const { agents: _agents, commands: _commands, ...rest } = home.stored() as JsonObject
  expect(rest).toEqual({
    channels: { telegram: {} },
    skills: { ...skills, load: { watch: true } },
    tools: { profile: 'full', sessions: {} },
  })
})

test.each([
  ['{ "agents": ', 'holds no valid JSON'],
  ['{"agents":{"list":{"mine":{}}}}', 'holds something else than a list'],
  ['{"agents":{"$include":"./mine.json"},"bindings":[{"agentId":"mine"}]}', 'includes another file'],
])('the configuration %s stays, and nothing is deployed', async (configuration, reason) => {
  offer({ id: 'dock' })
  home.write('.openclaw/openclaw.json', configuration)
  await expect(deploy()).rejects.toThrow(reason)
  // A single value means that no record and no workspace file was written beside the untouched
  // configuration.
  expect(Object.values(everything())).toEqual([configuration])
})

test('a workspace follows its template; what the agent and the user have made stays', async () => {
  offer({ id: 'dock' })
  for (const path of [
    'AGENTS.md',
    'old.md',
    'skills/count/SKILL.md',
    'skills/old/SKILL.md',
    'node_modules/x',
  ])
    template(path, 'ours')
  template('skills/count/scripts/count.sh', 'ours')
  home.write(inWorkspace('node_modules/y'), 'theirs')
  await deploy()
  expect(existsSync(home.at(inWorkspace('node_modules/x')))).toBe(false)

  // The .venv lies inside a skill that is about to be replaced and must survive that; the others
  // are in no record.
  const theirs = ['notes.md', 'skills/mine/SKILL.md', 'skills/count/.venv/python', 'node_modules/y']
  for (const path of theirs) home.write(inWorkspace(path), 'theirs')
  // A difference makes the whole skill outdated, so replacing 'count' also takes away 'extra',
  // which the template doesn't have.
  for (const path of ['AGENTS.md', 'skills/count/SKILL.md', 'skills/count/extra'])
    home.write(inWorkspace(path), 'changed')
  // A process that was killed during a deployment leaves such a file.
  home.write(inWorkspace('.pendrix-lobster-pool.unfinished/AGENTS.md'), 'half')
  for (const path of ['old.md', 'skills/old'])
    rmSync(home.at(`resources/lobster-pool/lobsters/dock/workspace/${path}`), { recursive: true })
  await deploy()
  for (const path of theirs) expect(home.read(inWorkspace(path))).toBe('theirs')
  for (const path of ['AGENTS.md', 'skills/count/SKILL.md']) expect(home.read(inWorkspace(path))).toBe('ours')
  for (const path of ['old.md', 'skills/old', 'skills/count/extra', '.pendrix-lobster-pool.unfinished'])
    expect(existsSync(home.at(inWorkspace(path)))).toBe(false)

  // Even when the template has no skills any more, the user's own stay.
  rmSync(home.at('resources/lobster-pool/lobsters/dock/workspace/skills'), { recursive: true })
  // 'count' goes along with its .venv this time, because the skill itself is gone from the
  // template.
  await deploy()
  expect(readdirSync(home.at(inWorkspace('skills')))).toEqual(['mine'])
})

test.skipIf(process.platform === 'win32')(
  'a template that can’t be copied whole, as on a full disk, leaves the workspace as it was',
  async () => {
    offer({ id: 'dock' })
    template('AGENTS.md', 'old')
    await deploy()
    const before = everything()
    template('AGENTS.md', 'new')
    // A socket stands in the folder like a file but can't be opened as one. The run fails while
    // the new files are still being gathered, before the workspace's own are touched.
    const socket = createServer().listen(home.at('resources/lobster-pool/lobsters/dock/workspace/socket'))
    await expect(deploy()).rejects.toThrow('ENXIO')
    socket.close()
    expect(everything()).toEqual(before)
  },
)

test.skipIf(process.platform === 'win32')(
  'scripts can be run, and nothing outside the workspace is touched',
  async () => {
    offer({ id: 'dock' })
    for (const path of ['skills/count/scripts/a.py', 'skills/count/notes/a.py', 'skills/linked/SKILL.md'])
      template(path, 'ours')
    home.write('project/SKILL.md', 'theirs')
    home.write('project/scripts/a.sh', 'theirs')
    mkdirSync(home.at(inWorkspace('skills')), { recursive: true })
    symlinkSync(home.at('project'), home.at(inWorkspace('skills/linked')))
    symlinkSync(home.at('project'), home.at(inWorkspace('project')))
    // Of these names the first three would lead to places outside the workspace, '.git' is a
    // folder that is left alone, and 7 isn't a name at all.
    home.write(inWorkspace('.pendrix-lobster-pool.json'), {
      managedEntries: ['..', '../../project', 'project/SKILL.md', '.git', 7],
    })
    home.write(inWorkspace('.git/HEAD'), 'theirs')
    await deploy()
    const isExecutable = (path: string) => (statSync(home.at(path)).mode & 0o111) !== 0
    expect(isExecutable(inWorkspace('skills/count/scripts/a.py'))).toBe(true)
    expect(isExecutable(inWorkspace('skills/count/notes/a.py'))).toBe(false)
    // This script would become executable if the walk through the workspace followed the link
    // 'project'.
    expect(isExecutable('project/scripts/a.sh')).toBe(false)
    expect(home.read('project/SKILL.md')).toBe('theirs')
    // The link was replaced by a folder, so the file that it led to still holds 'theirs'.
    expect(home.read(inWorkspace('skills/linked/SKILL.md'))).toBe('ours')
    expect(home.read(inWorkspace('.git/HEAD'))).toBe('theirs')
  },
)
