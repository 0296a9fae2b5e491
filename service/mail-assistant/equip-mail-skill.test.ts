import { parse } from 'dotenv'
import { execFileSync } from 'node:child_process'
import { chmodSync, existsSync, rmSync, statSync, symlinkSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { equipMailSkill } from './equip-mail-skill'
import { getMailAssistantConfig, saveMailAssistantConfig } from './mail-config'

const home = useRuntimeHome()
const SKILL = '.openclaw/skills/imap-smtp-email'
const OWN = `${SKILL}/.env`
const MAILBOX = { IMAP_USER: '李娜@kelvane.test', IMAP_PASS: 'half#way' }

beforeEach(() => {
  for (const file of ['SKILL.md', 'package.json']) home.write(`${SKILL}/${file}`, '{}')
})

test('the skill has the mailbox in its own folder, where only the owner reads it, until it is removed', async () => {
  home.write(OWN, 'ALLOWED_FOLDERS=~/Downloads\n')
  chmodSync(home.at(OWN), 0o644)
  await saveMailAssistantConfig(undefined, MAILBOX)
  expect(parse(home.read(OWN))).toEqual({ ALLOWED_FOLDERS: '~/Downloads', ...MAILBOX })
  // Windows knows no such rights.
  const rights = process.platform === 'win32' ? 0o600 : statSync(home.at(OWN)).mode & 0o777
  expect(rights).toBe(0o600)

  rmSync(home.at('.openclaw/workspace/.env'))
  await getMailAssistantConfig()
  expect(parse(home.read(OWN))).toEqual({ ALLOWED_FOLDERS: '~/Downloads' })
})

test('what somebody has set up by hand stays until a mailbox is saved', async () => {
  home.write(OWN, 'IMAP_PASS=mine')
  home.write('.openclaw/workspace/.env', 'IMAP_PASS=former')
  await getMailAssistantConfig()
  expect(home.read(OWN)).toBe('IMAP_PASS=mine')
  await saveMailAssistantConfig(undefined, MAILBOX)
  expect(parse(home.read(OWN))).toEqual(MAILBOX)
})

test('a file that holds nothing but the mailbox goes with it, even if it held another one before', async () => {
  home.write(OWN, 'IMAP_USER=mira\nIMAP_PASS=mine')
  await saveMailAssistantConfig(undefined, MAILBOX)
  // Nobody knows whether a file that can't be read still has a mailbox.
  home.write('.openclaw/workspace/.env', '\0')
  await getMailAssistantConfig()
  expect(parse(home.read(OWN))).toEqual(MAILBOX)
  home.write('.openclaw/workspace/.env', '')
  await getMailAssistantConfig()
  expect(existsSync(home.at(OWN))).toBe(false)
})

test('an agent can run an updated skill with the workspace’s packages', async () => {
  home.write('.openclaw/workspace/node_modules/ours/index.js', 'module.exports = "found"')
  home.write(`${SKILL}/scripts/imap.js`, 'console.log(require("ours"))')
  // The home folder had another name.
  symlinkSync(home.at('gone/node_modules'), home.at(`${SKILL}/node_modules`), 'junction')
  await Promise.all([equipMailSkill(), equipMailSkill()])
  expect(execFileSync('node', [home.at(`${SKILL}/scripts/imap.js`)], { encoding: 'utf8' })).toBe('found\n')
})

test('the runtime is given what it still asks for before it tells agents of the skill', async () => {
  vi.stubEnv('USERNAME', 'mira')
  home.store({ skills: { entries: { 'imap-smtp-email': { env: { PROVIDER: 'gmail' } } } } })
  await saveMailAssistantConfig(undefined, MAILBOX)
  const env = { PROVIDER: 'gmail', PASSWORD: 'in .env' }
  await expect.poll(() => home.stored('skills', 'entries', 'imap-smtp-email')).toEqual({ env })
})
