import { parse } from 'dotenv'
import { execFileSync } from 'node:child_process'
import { chmodSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { withConfigLock } from '../runtime-files/config-mutex'
import { readEnv } from '../runtime-files/env-text'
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

/** A text in the file that isn't ours, with "|" where the values of a save are to stand. */
test.each<[string, string, object, string]>([
  ['comments behind values', 'IMAP_PASS="k#t" # app\nIMAP_PORT=143 # old\n', { IMAP_PORT: '993' }, '143→993'],
  ['other quotes', "SMTP_USER=`a'b`\nIMAP_USER='mira'\n", { IMAP_USER: "it's #1" }, `'mira'→"it's #1"`],
  ['values of several lines', 'KEY="a\nIMAP_HOST=x\n"\nIMAP_HOST=y', { IMAP_HOST: 'z' }, 'y→z'],
  ['exports and Windows line ends', '# me\r\nexport IMAP_USER=a\r\nB=2\r\n', { IMAP_USER: 'b' }, 'a\r→b\r'],
  ['a value set twice', 'IMAP_USER=a\nIMAP_USER=b\n', { IMAP_USER: 'c' }, 'b→c'],
  ['an empty value', 'IMAP_USER=\nB=2', { IMAP_USER: 'c' }, 'USER=→USER=c'],
  [
    'a value that is cleared',
    'A=1\n IMAP_MAILBOX=Work\nB=2\n',
    { IMAP_MAILBOX: '' },
    ' IMAP_MAILBOX=Work\n→',
  ],
  ['a comment behind one', 'IMAP_MAILBOX=Work # for clients\n', { IMAP_MAILBOX: '' }, 'IMAP_MAILBOX=Work →'],
  ['a byte order mark', '\xEF\xBB\xBFIMAP_USER=a\nB=1\n', { IMAP_USER: 'b' }, 'USER=a→USER=b'],
  ['another encoding', 'NAME=Müller\nIMAP_USER=a\n', { IMAP_USER: 'b' }, 'USER=a→USER=b'],
])('a save into a file with %s changes what the form changed', async (_, text, config, change) => {
  const [former = '', present = ''] = change.split('→')
  expect(Object.fromEntries(readEnv(text))).toEqual(parse(Buffer.from(text, 'latin1')))
  home.write(ENV, '')
  writeFileSync(home.at(ENV), text, 'latin1')
  const { config: shown } = await getMailAssistantConfig()
  await save(shown)
  expect(readFileSync(home.at(ENV), 'latin1')).toBe(text)
  await save(config)
  const at = text.lastIndexOf(former)
  expect(readFileSync(home.at(ENV), 'latin1')).toBe(
    text.slice(0, at) + present + text.slice(at + former.length),
  )
})

test.each([
  ['UTF-16', Buffer.from('\uFEFFA=1\n', 'utf16le'), 'isn’t encoded in UTF-8'],
  ['a quote that is left open', Buffer.from("A='1\nB=2\n"), 'A quote is left open'],
])('a file with %s is refused and stays', async (_, bytes, reason) => {
  home.write(ENV, '')
  writeFileSync(home.at(ENV), bytes)
  await expect(save({ IMAP_PASS: "#' #" })).rejects.toThrow(reason)
  expect(readFileSync(home.at(ENV))).toEqual(bytes)
})

test('new values go into the block of their kind, however often both are written', async () => {
  home.write(ENV, 'A=1')
  for (let round = 0; round < 3; round++) {
    await save({ IMAP_PORT: '993' })
    await saveSearchSkillConfig('tavily', 'tvly-0123456789')
    await save({ IMAP_USER: 'mira' })
  }
  expect(lines()).toEqual([
    'A=1',
    '',
    '# >>> TernWick Mail Assistant >>>',
    '# 邮件助手配置（由 Kelvane 维护）',
    'IMAP_PORT=993',
    'IMAP_USER=mira',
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

test('a search key takes the place of the one in the skill’s own settings, and of nothing else', async () => {
  const store = (env: object) =>
    home.store({
      skills: { entries: { 'tavily-search': { apiKey: 'old', env: { TAVILY_API_KEY: 'old', ...env } } } },
    })
  store({ MAX_RESULTS: '5' })
  // Somebody writes by hand while the save waits for the runtime's doctor.
  const repair = withConfigLock(async () => {
    await expect.poll(() => home.read(ENV)).toContain('new')
    store({ MAX_RESULTS: '10', REGION: '华东' })
  })
  await Promise.all([repair, saveSearchSkillConfig('tavily', 'new')])
  expect(home.stored('skills', 'entries', 'tavily-search')).toEqual({
    env: { MAX_RESULTS: '10', REGION: '华东' },
  })
  home.write('.openclaw/openclaw.json', '{"skills": {},}')
  await expect(saveSearchSkillConfig('tavily', 'newer')).rejects.toThrow('holds no valid JSON')
  expect(parse(home.read(ENV))).toEqual({ TAVILY_API_KEY: 'new' })
})

test('a search key is saved though openclaw.json, which needn’t change, is read-only', async () => {
  home.store({ channels: {} })
  chmodSync(home.at('.openclaw/openclaw.json'), 0o400)
  await saveSearchSkillConfig('tavily', 'new')
  expect(parse(home.read(ENV))).toEqual({ TAVILY_API_KEY: 'new' })
})

test('a block whose end is gone takes none of the user’s lines along', async () => {
  const text = 'A=1\n# >>> TernWick Mail Assistant >>>\nIMAP_PORT=143\nB=2\n# last\n'
  home.write(ENV, text)
  await save({ IMAP_USER: 'mira' })
  expect(home.read(ENV)).toBe(text.replace('IMAP_PORT', 'IMAP_USER=mira\nIMAP_PORT'))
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

// Some password managers put a pipe in the file's place, and write into it only when they please.
test.skipIf(process.platform === 'win32').each([
  ['folder', 'mkdir'],
  ['named pipe', 'mkfifo'],
])('a %s in the file’s place shows as empty, and is never read or replaced', async (_, make) => {
  home.write('.openclaw/workspace/notes.md', '')
  execFileSync(make, [home.at(ENV)])
  expect(await getMailAssistantConfig()).toMatchObject({ configured: false, provider: 'custom' })
  await expect(save({ IMAP_USER: 'a' })).rejects.toThrow(`Not a file: ${home.at(ENV)}`)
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

test('the mailbox is shown and saved while the runtime’s configuration is being repaired', async () => {
  let finishRepair = () => {}
  const repair = withConfigLock(() => new Promise<void>(resolve => (finishRepair = resolve)))
  await save({ IMAP_HOST: 'imap.kelvane.test' })
  expect(await getMailAssistantConfig()).toMatchObject({ config: { IMAP_HOST: 'imap.kelvane.test' } })
  finishRepair()
  await repair
})
