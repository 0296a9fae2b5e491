import { parse } from 'dotenv'
import { mkdirSync, statSync } from 'node:fs'
import { expect, test } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { getSearchSkillConfig, saveSearchSkillConfig } from '../skills/search-skill-keys'
import { getMailAssistantConfig, saveMailAssistantConfig } from './mail-config'

const home = useRuntimeHome()
const ENV = '.openclaw/workspace/.env'
const lines = () => home.read(ENV).split('\n')
const save = (config: object) => saveMailAssistantConfig(undefined, config)

test.each([
  ['plain and simple'],
  ['half#way'],
  ['"quoted"'],
  ["'quoted'"],
  ["it's #1"],
  ['#"double"'],
  ['`tick'],
  ['back\\slash\\n'],
  ['=${HOME} $1'],
])('the skill reads the password %s as it was typed', async password => {
  await save({ IMAP_PASS: ` ${password}\n`, SMTP_PASS: password })
  await save({ IMAP_PORT: '993' })
  expect(parse(home.read(ENV))).toEqual({ IMAP_PASS: password, IMAP_PORT: '993', SMTP_PASS: password })
})

test.each([
  ['a\nPATH=/tmp', 'a line break would begin another variable'],
  ['a\u2028b', 'this is one, too'],
  [`#'"`, 'no quotes are left to put it between'],
  [`#it's\\new`, 'between double quotes it would get a line break'],
  ['#\\', 'it would take the closing quote away'],
])('%j is refused: %s', async value => {
  home.write(ENV, 'MINE=1')
  await expect(save({ IMAP_HOST: 'imap.kelvane.test', IMAP_PASS: value })).rejects.toThrow('IMAP_PASS')
  expect(home.read(ENV)).toBe('MINE=1')
})

test('the user’s lines keep their text and order, however often both blocks are written', async () => {
  home.write(ENV, '# mine\r\nexport IMAP_HOST=other\r\n\r\n  A = "1"\r\nIMAP_HOST=stray\r\nB=2\r\n\r\n')
  const mine = ['# mine', 'export IMAP_HOST=other', '', '  A = "1"', 'B=2']
  for (let round = 0; round < 3; round++) {
    await save({ IMAP_PORT: '993' })
    await saveSearchSkillConfig('tavily', 'tvly-0123456789')
  }
  expect(lines()).toEqual([
    ...mine,
    '',
    '# >>> TernWick Mail Assistant >>>',
    '# 邮件助手配置（由 Kelvane 维护）',
    'IMAP_HOST=stray',
    'IMAP_PORT=993',
    '# <<< TernWick Mail Assistant <<<',
    '',
    '# >>> TernWick Search Skills >>>',
    '# 搜索技能配置（由 Kelvane 维护）',
    'TAVILY_API_KEY=tvly-0123456789',
    '# <<< TernWick Search Skills <<<',
    '',
  ])
  expect((await getSearchSkillConfig()).providers).toMatchObject({
    sundra: { keyConfigured: false, keyPreview: null },
    tavily: { keyConfigured: true, keyPreview: 'tvly*******6789' },
  })
})

test('a block whose end is gone takes none of the user’s lines along', async () => {
  home.write(ENV, 'A=1\n# >>> TernWick Mail Assistant >>>\nIMAP_PORT=143\nB=2\n# last\n')
  await save({ IMAP_USER: 'mira' })
  expect(lines().slice(0, 4)).toEqual(['A=1', 'B=2', '# last', ''])
  expect((await getMailAssistantConfig()).config).toMatchObject({ IMAP_PORT: '143', IMAP_USER: 'mira' })
})

test('saves at the same time lose nothing', async () => {
  await Promise.all([
    save({ IMAP_USER: 'a' }),
    saveSearchSkillConfig('sundra', 'k'),
    save({ SMTP_USER: 'b' }),
  ])
  expect(parse(home.read(ENV))).toEqual({ IMAP_USER: 'a', SMTP_USER: 'b', SUNDRA_API_KEY: 'k' })
})

test.skipIf(process.platform === 'win32')('only the owner can read a new file', async () => {
  await save({ IMAP_PASS: 'a' })
  expect(statSync(home.at(ENV)).mode & 0o777).toBe(0o600)
})

test('a file that can’t be read shows as empty, but is never overwritten', async () => {
  mkdirSync(home.at(ENV), { recursive: true })
  expect(await getMailAssistantConfig()).toMatchObject({ configured: false, provider: 'custom' })
  await expect(save({ IMAP_USER: 'a' })).rejects.toThrow('EISDIR')
})

test('passwords are kept when sent blank, never shown, and the provider is known by its hosts', async () => {
  const account = { IMAP_PORT: '993', IMAP_USER: 'm', IMAP_PASS: 'p', SMTP_PORT: '465', SMTP_USER: 'm' }
  const hosts = { IMAP_HOST: 'IMAP.QQ.com', SMTP_HOST: 'smtp.qq.com' }
  expect(await save({ ...account, ...hosts, OTHER: 'x', IMAP_TLS: 1 })).toMatchObject({ configured: false })
  const complete = await save({ IMAP_PASS: ' ', SMTP_PASS: 'q', IMAP_MAILBOX: '' })
  expect(complete).toMatchObject({ configured: true, provider: 'qq' })
  expect(complete.config).not.toHaveProperty('IMAP_PASS')
  expect(parse(home.read(ENV))).toEqual({ ...account, ...hosts, SMTP_PASS: 'q' })
})

test('a password goes to no other server than the one that it was given for', async () => {
  const mailbox = { IMAP_HOST: 'imap.qq.com', IMAP_PASS: 'p', SMTP_HOST: 'smtp.qq.com', SMTP_PASS: 'q' }
  await save(mailbox)
  await save({ ...mailbox, IMAP_HOST: ' IMAP.qq.com', IMAP_PASS: '', SMTP_PASS: '' })
  expect(parse(home.read(ENV))).toEqual({ ...mailbox, IMAP_HOST: 'IMAP.qq.com' })
  await save({ IMAP_HOST: 'imap.stranger.test', SMTP_HOST: 'smtp.stranger.test', SMTP_PASS: ' ' })
  expect(parse(home.read(ENV))).toEqual({ IMAP_HOST: 'imap.stranger.test', SMTP_HOST: 'smtp.stranger.test' })
})
