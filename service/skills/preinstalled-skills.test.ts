import { existsSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { logger } from '../core/logger'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { ensurePreinstalledSkillsInstalled } from './preinstalled-skills'

const home = useRuntimeHome()
const install = () => ensurePreinstalledSkillsInstalled(home.at('resources'))
const markerOf = (slug: string): unknown =>
  JSON.parse(home.read(`.openclaw/skills/${slug}/.pendrix-preinstalled.json`))

test('each preinstalled skill is copied once, and the user’s own skills stay as they are', async () => {
  const skills = [
    { slug: 'mail', version: ' 1.0 ', autoEnable: true },
    { slug: 'notes', version: '1.0' },
    { slug: 'own', autoEnable: true },
    { slug: '../outside' },
    { slug: 'absent' },
  ]
  home.write('resources/skills/preinstalled-manifest.json', { skills })
  home.write('resources/preinstalled-skills/.preinstalled-lock.json', {
    skills: [{ slug: 'notes', version: '2.0' }],
  })
  for (const slug of ['mail', 'notes', 'own'])
    home.write(`resources/preinstalled-skills/${slug}/SKILL.md`, 'ours')
  home.write('.openclaw/skills/own/SKILL.md', 'theirs')
  home.write('.openclaw/skills/mail/left.txt', 'theirs')
  home.store({ gateway: {} })

  await install()
  expect(markerOf('mail')).toMatchObject({ source: 'pendrix-preinstalled', slug: 'mail', version: '1.0' })
  expect(markerOf('notes')).toMatchObject({ version: '2.0' })
  expect(home.read('.openclaw/skills/own/SKILL.md')).toBe('theirs')
  expect(home.read('.openclaw/skills/mail/left.txt')).toBe('theirs')
  expect(existsSync(home.at('.openclaw/outside'))).toBe(false)
  expect(home.stored('skills')).toEqual({ entries: { mail: { enabled: true } } })

  home.write('.openclaw/skills/mail/SKILL.md', 'changed')
  home.store({})
  await install()
  expect(home.read('.openclaw/skills/mail/SKILL.md')).toBe('changed')
  expect(home.read('.openclaw/openclaw.json')).toBe('{}')
})

test('a skill is enabled before it is copied, since the application may end in between', async () => {
  home.write('resources/skills/preinstalled-manifest.json', { skills: [{ slug: 'mail', autoEnable: true }] })
  home.write('resources/preinstalled-skills/.preinstalled-lock.json', {})
  home.write('resources/preinstalled-skills/mail/SKILL.md', 'ours')
  home.store({})
  let enabled: unknown
  vi.spyOn(logger, 'info').mockImplementation(text => {
    if (text.startsWith('Installed')) enabled = home.stored('skills')
  })
  await install()
  expect(enabled).toEqual({ entries: { mail: { enabled: true } } })
})
