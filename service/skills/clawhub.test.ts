import { existsSync, readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { CommandResult, CommandRunner } from '../core/run-command'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { ClawHubService } from './clawhub'

const home = useRuntimeHome()
const ENTRY = 'node_modules/clawhub/bin/clawdhub.js'

/** The service, with a stand-in for the registry's tool that answers each command line by `answer`. */
function serviceOf(
  answer: (args: string, signal?: AbortSignal) => Partial<CommandResult> | Promise<Partial<CommandResult>>,
) {
  home.write(ENTRY, '')
  const run: CommandRunner = async (_program, [, ...args], { signal }) => ({
    code: 0,
    stdout: '',
    stderr: '',
    timedOut: false,
    ...(await answer(args.join(' '), signal)),
  })
  return new ClawHubService(run, async () => '')
}

test('the tool’s lines become records', async () => {
  const said: Record<string, string> = {
    'search mail --limit 5':
      'Results\n\u001B[1mmail-box\u001B[0m  v1.4.0-beta.1  Reads mail (and more) (0.91)\r\nnotes  Writes (0.5)\n',
    explore: 'Newest\na v1.0 3 days ago Says hello\nb 2.1.0 JUST NOW Two  words\nc 1.0 no age\n',
    list: '<html> 5.0\nInstalled skills:\nmail-box v1.4.0 (pinned)\nnotes\n',
  }
  const registry = serviceOf(args => ({ stdout: said[args] ?? '' }))
  const skill = (slug: string, version: string, description: string) => ({
    slug,
    name: slug,
    version,
    description,
  })
  expect(await registry.search({ query: 'mail', limit: 5 })).toEqual([
    skill('mail-box', '1.4.0-beta.1', 'Reads mail (and more)'),
    skill('notes', 'latest', 'Writes'),
  ])
  expect(await registry.search({ query: ' ' })).toEqual([
    skill('a', '1.0', 'Says hello'),
    skill('b', '2.1.0', 'Two  words'),
  ])
  expect(await registry.listInstalled()).toEqual([
    {
      slug: 'mail-box',
      version: '1.4.0',
      source: 'openclaw-managed',
      baseDir: home.at('.openclaw/skills/mail-box'),
    },
  ])
  expect(await serviceOf(() => ({ stdout: 'a b c\nNo skills found' })).search({ query: 'x' })).toEqual([])
})

test('each kind of failure has a message of its own; a list that fails is empty', async () => {
  const broken = serviceOf(() => ({ code: 2, stdout: 'rate limit' }))
  await expect(broken.search({ query: 'a' })).rejects.toThrow('Command failed: rate limit')
  expect(await broken.listInstalled()).toEqual([])
  const hanging = serviceOf(args => {
    home.write(`.openclaw/skills/${args.replace('install ', '')}/half.md`, '')
    return { code: null, timedOut: true }
  })
  home.write('.openclaw/skills/mine/SKILL.md', '')
  for (const slug of ['a', 'mine']) await expect(hanging.install({ slug })).rejects.toThrow('timed out')
  expect(existsSync(home.at('.openclaw/skills/a'))).toBe(false)
  expect(existsSync(home.at('.openclaw/skills/mine/SKILL.md'))).toBe(true)
  // Without an exit code the tool was ended by a signal.
  await expect(serviceOf(() => ({ code: null })).install({ slug: 'a' })).rejects.toThrow('Command failed')
})

test.each(['', '.', '..', 'a/b', 'a\\b', '--force', undefined, 7])('%j names no skill', async slug => {
  home.write('.openclaw/openclaw.json', '{}')
  const registry = serviceOf(() => Promise.reject(new Error('started')))
  await expect(registry.install({ slug })).rejects.toThrow('no skill')
  await expect(registry.uninstall({ slug })).rejects.toThrow('no skill')
  expect(existsSync(home.at('.openclaw/openclaw.json'))).toBe(true)
})

test('a skill is removed only after the one before it is installed, and only it', async () => {
  const steps: string[] = []
  const registry = serviceOf(async args => {
    home.write('.openclaw/skills/b/SKILL.md', '')
    home.write('.openclaw/.clawhub/lock.json', { version: 1, skills: { a: { v: 1 }, b: {} } })
    await new Promise(resolve => setTimeout(resolve, 20))
    steps.push(args, `removed: ${!existsSync(home.at('.openclaw/skills/b'))}`)
    return {}
  })
  await Promise.all([
    registry.install({ slug: 'b', version: '1.2', force: true }),
    registry.uninstall({ slug: 'b' }),
  ])
  expect(steps).toEqual(['install b --version 1.2 --force', 'removed: false'])
  expect(existsSync(home.at('.openclaw/skills/b'))).toBe(false)
  expect(JSON.parse(home.read('.openclaw/.clawhub/lock.json'))).toEqual({
    version: 1,
    skills: { a: { v: 1 } },
  })

  home.write('.openclaw/.clawhub/lock.json', '{half')
  home.write('.openclaw/skills/a/SKILL.md', '')
  await registry.uninstall({ slug: 'a' })
  expect(existsSync(home.at('.openclaw/skills/a'))).toBe(false)
  expect(home.read('.openclaw/.clawhub/lock.json')).toBe('{half')
})

test('the folder of a skill goes whatever its name, but none outside the skills’ own; what isn’t there can’t go', async () => {
  const registry = serviceOf(() => ({}))
  const skill = (folder: string) => home.write(`${folder}/SKILL.md`, '---\nname: Notes\n---')
  for (const folder of ['.openclaw/skills/one', '.openclaw/skills/two', 'project/skills/notes']) skill(folder)
  skill('.openclaw/skills/-old')
  await registry.uninstall({ slug: 'notes', baseDir: home.at('.openclaw/skills/two/') })
  await registry.uninstall({ slug: '-old', baseDir: home.at('.openclaw/skills/-old') })
  await expect(registry.uninstall({ slug: 'notes' })).rejects.toThrow('isn’t installed')
  expect(readdirSync(home.at('.openclaw/skills'))).toEqual(['one'])
  for (const baseDir of ['project/skills/notes', '.openclaw/skills', '.openclaw/skills/..'])
    await expect(registry.uninstall({ slug: 'notes', baseDir: home.at(baseDir) })).rejects.toThrow(
      'isn’t ours',
    )
  expect(existsSync(home.at('project/skills/notes/SKILL.md'))).toBe(true)
})

test('a new search ends the one before, and its words are never taken for an option', async () => {
  const asked: string[] = []
  const registry = serviceOf(
    (args, signal) =>
      new Promise((resolve, reject) => {
        asked.push(args)
        if (args === 'search help me') return resolve({ stdout: 'mail Helps' })
        signal?.addEventListener('abort', () => reject(signal.reason as Error))
      }),
  )
  const hanging = [registry.search({ query: 'he' }), registry.search({ query: '--' })].map(search =>
    search.catch(String),
  )
  expect(await registry.search({ query: ' --help me' })).toMatchObject([{ slug: 'mail' }])
  expect(await Promise.all(hanging)).toEqual(Array(2).fill('Error: Another search has begun'))
  expect(asked).toEqual(['search he', 'explore', 'search help me'])
})

test('a skill is found by its folder or by the name in its manual', async () => {
  const opened: string[] = []
  const registry = new ClawHubService(undefined, async path => {
    opened.push(path.slice(home.at('.openclaw/skills/').length))
    return ''
  })
  home.write('.openclaw/skills/first/README.md', '')
  home.write(
    '.openclaw/skills/second/SKILL.md',
    '---\ndescription: x\nname: "Parcel Tracking"\n---\nname: first\n',
  )
  home.write('.openclaw/skills/third/notes.txt', '')
  await registry.openSkillReadme(['first'])
  await registry.openSkillReadme([undefined, 'parcel tracking'])
  await registry.openSkillReadme(['third'])
  await registry.openSkillPath(['none'], home.at('.openclaw/skills/second'))
  expect(opened).toEqual(['first/README.md', 'second/SKILL.md', 'third', 'second'])
  await expect(registry.openSkillPath(['..'])).rejects.toThrow('Skill directory not found')
})
