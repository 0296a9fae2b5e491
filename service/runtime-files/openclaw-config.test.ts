import {
  chmodSync,
  closeSync,
  lstatSync,
  openSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
  writeSync,
} from 'node:fs'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  editConfigForLaunch,
  editOpenClawConfig,
  editRuntimeFile,
  readOpenClawConfig,
} from './openclaw-config'
import type { JsonObject } from '../core/json-object'
import { useRuntimeHome } from './runtime-home'

const home = useRuntimeHome()
const { stored } = home
const path = () => home.at('.openclaw/openclaw.json')

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
})

afterEach(() => void vi.restoreAllMocks())

test('an edit changes its own keys and keeps all others', async () => {
  expect(await readOpenClawConfig()).toEqual({})
  writeFileSync(path(), '{"unknown": [1], "commands": {"native": true}}')
  const result = await editOpenClawConfig(config => {
    config.bindings = []
    return 'done'
  })
  expect(result).toBe('done')
  expect(stored()).toEqual({ unknown: [1], commands: { native: true, restart: true }, bindings: [] })
})

test('edits made at the same time are all there afterwards', async () => {
  await Promise.all(['a', 'b', 'c'].map(key => editOpenClawConfig(config => void (config[key] = 1))))
  expect(stored()).toEqual({ a: 1, b: 1, c: 1, commands: { restart: true } })
})

test('what somebody else writes during an edit stays', async () => {
  await editOpenClawConfig(config => void (config.ours = 1))
  await editOpenClawConfig(config => {
    if (!config.theirs) writeFileSync(path(), JSON.stringify({ ...config, theirs: 1 }))
    config.ours = 2
  })
  expect(stored()).toEqual({ ours: 2, theirs: 1, commands: { restart: true } })
})

test.skipIf(process.platform === 'win32')(
  'a new file and its folder are their owner’s alone, an old one keeps its mode',
  async () => {
    await readOpenClawConfig()
    chmodSync(dirname(path()), 0o755)
    await readOpenClawConfig()
    expect(statSync(dirname(path())).mode & 0o777).toBe(0o700)
    const edit = (value: number) => editOpenClawConfig(config => void (config.value = value))
    await edit(1)
    expect(statSync(path()).mode & 0o777).toBe(0o600)
    chmodSync(path(), 0o640)
    await edit(2)
    expect(statSync(path()).mode & 0o777).toBe(0o640)
  },
)

test('an edit that alters nothing or fails leaves the file as its owner wrote it', async () => {
  await readOpenClawConfig()
  writeFileSync(path(), '{"mine":   1}')
  await editOpenClawConfig(() => {})
  const broken = editOpenClawConfig(config => {
    config.mine = 2
    throw new Error('broken')
  })
  await expect(broken).rejects.toThrow('broken')
  expect(readFileSync(path(), 'utf8')).toBe('{"mine":   1}')
})

test.each([
  ['a stray comma', Buffer.from('{"channels": {},}'), 'holds no valid JSON'],
  ['Latin-1', Buffer.from('{"name": "Zoë"}', 'latin1'), 'isn’t encoded in UTF-8'],
  ['UTF-16', Buffer.from('\uFEFF{}', 'utf16le'), 'isn’t encoded in UTF-8'],
  ['a read-only mode', Buffer.from('{"channels": {}}'), 'is read-only'],
])(
  'a document with %s refuses what a user saves, and a launch goes on without it',
  async (_, bytes, reason) => {
    await readOpenClawConfig()
    writeFileSync(path(), bytes)
    if (reason === 'is read-only') chmodSync(path(), 0o400)
    const setToken = (config: JsonObject) => void (config.token = 1)
    await editConfigForLaunch(setToken)
    await expect(editOpenClawConfig(setToken)).rejects.toThrow(`${path()} ${reason}`)
    expect(readFileSync(path())).toEqual(bytes)
    expect(readdirSync(dirname(path()))).toEqual(['openclaw.json'])
  },
)

test('numbers that JavaScript would round, and values that a second one of their name hides, aren’t lost', async () => {
  await readOpenClawConfig()
  const text =
    '{"bot": 1234567890123456789, "list": [{"id": 1e400}, 1.10], "a": "1", "a": 123456789012345678}'
  writeFileSync(path(), text)
  await editOpenClawConfig(config => Object.assign(config, { a: 7, moved: { bot: config.bot } }))
  const written = readFileSync(path(), 'utf8').replaceAll(/\s/g, '')
  expect(written).toBe(
    '{"bot":1234567890123456789,"list":[{"id":1e400},1.10],"a":7,"moved":{"bot":1234567890123456789},"commands":{"restart":true}}',
  )
  const [copy = ''] = readdirSync(dirname(path())).filter(name => name !== 'openclaw.json')
  expect(readFileSync(join(dirname(path()), copy), 'utf8')).toBe(text)
})

// Windows lets only administrators make links.
test.skipIf(process.platform === 'win32')(
  'a link whose file is missing at the moment stays a link',
  async () => {
    await readOpenClawConfig()
    symlinkSync(home.at('unmounted/openclaw.json'), path())
    await expect(editOpenClawConfig(config => void (config.a = 1))).rejects.toThrow("can't be read")
    expect(lstatSync(path()).isSymbolicLink()).toBe(true)
  },
)

test('a document that can’t be read is an error for whoever looks', async () => {
  await readOpenClawConfig()
  writeFileSync(path(), '{"channels": {},}')
  await expect(readOpenClawConfig()).rejects.toThrow('holds no valid JSON')
})

test.each(['', '\n'])('an empty document counts as missing: %j', async text => {
  await readOpenClawConfig()
  writeFileSync(path(), text)
  await editOpenClawConfig(config => void (config.token = 1))
  expect(stored('token')).toBe(1)
})

test('a file that only programs write begins anew when it is broken, and a copy is kept', async () => {
  const file = home.at('models.json')
  writeFileSync(file, '{"providers":')
  await editRuntimeFile(file, document => void (document.added = true), { beginsAnew: true })
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ added: true })
  const copy = readdirSync(home.at()).find(name => name.startsWith('models.json.unreadable-'))
  expect(readFileSync(home.at(copy ?? ''), 'utf8')).toBe('{"providers":')
})

test('nothing is lost that a busy second program writes', async () => {
  const file = home.at('models.json')
  writeFileSync(file, '{}')
  let theirs = 0
  const write = () =>
    writeFileSync(file, JSON.stringify({ ...JSON.parse(readFileSync(file, 'utf8')), theirs: ++theirs }))
  const timer = setInterval(write, 10)
  for (let ours = 1; ours <= 50; ours++) {
    const before = theirs
    await editRuntimeFile(file, document => void (document.ours = ours))
    const found = JSON.parse(readFileSync(file, 'utf8')) as { ours: number; theirs?: number }
    expect(found.ours).toBe(ours)
    expect(found.theirs ?? 0).toBeGreaterThanOrEqual(before)
    expect(found.theirs ?? 0).toBe(theirs)
  }
  clearInterval(timer)
})

test('a file that another program is still writing is read when it is whole', async () => {
  const file = home.at('models.json')
  writeFileSync(file, '')
  setTimeout(() => writeFileSync(file, '{"providers": {'), 150)
  setTimeout(() => writeFileSync(file, '{"providers": {}}'), 300)
  await editRuntimeFile(file, document => void (document.added = true), { beginsAnew: true })
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ providers: {}, added: true })
})

// Windows doesn't replace a file that another program has open.
test.skipIf(process.platform === 'win32')(
  'what another program writes into the file that was just replaced is there afterwards',
  async () => {
    const file = home.at('models.json')
    writeFileSync(file, '{"theirs": 1}')
    const theirs = openSync(file, 'r+')
    const { ino } = statSync(file)
    const timer = setInterval(() => {
      if (statSync(file).ino === ino) return
      clearInterval(timer)
      writeSync(theirs, '{"theirs": 2}', 0)
    }, 1)
    await editRuntimeFile(file, document => void (document.ours = 1))
    closeSync(theirs)
    expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ theirs: 2, ours: 1 })
  },
)

test('what a killed process has left half written goes with the next edit, and nothing else', async () => {
  await readOpenClawConfig()
  const folder = home.at('.openclaw')
  const kept = ['openclaw.json.20261231', 'openclaw.json.old', 'other.json.unfinished-7-1']
  const presentWriters = 'openclaw.json.unfinished-8-1'
  for (const name of [...kept, presentWriters, 'openclaw.json.unfinished-7-1']) {
    writeFileSync(join(folder, name), 'sk-secret')
    if (name !== presentWriters) utimesSync(join(folder, name), 0, 0)
  }
  await editOpenClawConfig(config => void (config.added = true))
  expect(readdirSync(folder).sort()).toEqual(['openclaw.json', presentWriters, ...kept].sort())
})
