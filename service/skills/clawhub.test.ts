import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { CommandResult, CommandRunner } from '../core/run-command'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { ClawHubService } from './clawhub'

const home = useRuntimeHome()
const ENTRY = 'node_modules/clawhub/bin/clawdhub.js'

/** The service, with a stand-in for the registry's tool that answers each command line by `answer`. */
function serviceOf(answer: (args: string) => Partial<CommandResult> | Promise<Partial<CommandResult>>) {
  home.write(ENTRY, '')
  const run: CommandRunner = async (_program, [, ...args]) => ({
    code: 0,
    stdout: '',
    stderr: '',
    timedOut: false,
    ...(await answer(args.join(' '))),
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
  await registry.uninstall({ slug: 'a' })
  expect(home.read('.openclaw/.clawhub/lock.json')).toBe('{half')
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
