/*
 * Checks how a session is deleted, with real index and transcript files in a home folder for tests
 * and a mock in place of the gateway. A session that the index lists leaves it, and its transcript
 * is renamed instead of deleted. Where no index lists the session, or a database lies beside it,
 * the request goes to the gateway. Failures must leave both files as they were.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { JsonObject } from '../core/json-object'
import type { editRuntimeFile } from '../runtime-files/openclaw-config'
import { deleteSession as deleteFrom } from './delete-session'
import { useRuntimeHome } from '../runtime-files/runtime-home'

const home = useRuntimeHome()
let folder = ''
beforeEach(() => {
  folder = home.at('.openclaw/agents/main/sessions')
  mkdirSync(folder, { recursive: true })
})

/** Like an earlier runtime's: it knows no session that the index doesn't list. */
const rpc = vi.fn<(method: string, params: object) => Promise<unknown>>()
// The reset also drops replies that an earlier test has set, such as a rejection. `void` matters:
// the mock is a function, and Vitest would call a function returned from beforeEach as a cleanup.
beforeEach(() => void rpc.mockReset().mockResolvedValue({ ok: true, deleted: false }))
const deleteSession = (key: string, edit?: typeof editRuntimeFile) => deleteFrom(key, { rpc }, edit)

const KEY = 'agent:main:a'
const other = { 'agent:main:b': { sessionId: 'other' } }
const write = (index: object) => {
  writeFileSync(join(folder, 'sessions.json'), JSON.stringify(index))
  writeFileSync(join(folder, 't.jsonl'), '{}')
}
const index = (): unknown => JSON.parse(readFileSync(join(folder, 'sessions.json'), 'utf8'))

// The indexes are built by functions because `folder` is still empty when this table is evaluated;
// beforeEach fills it later. In the path case the id `x` matches no file, so the transcript must
// be found by its path.
test.each<[string, () => object, object]>([
  ['a name', () => ({ ...other, [KEY]: 't' }), other],
  ['an id', () => ({ ...other, [KEY]: { sessionId: 't' } }), other],
  ['a path', () => ({ ...other, [KEY]: { sessionFile: join(folder, 't.jsonl'), id: 'x' } }), other],
  [
    'a list',
    () => ({ ...other, sessions: [{ key: KEY, id: 't' }, { sessionKey: 'agent:main:c' }] }),
    { ...other, sessions: [{ sessionKey: 'agent:main:c' }] },
  ],
])(
  'a session that the index knows by %s leaves it; its transcript stays under another name',
  async (_, before, after) => {
    write(before())
    await deleteSession(KEY)
    expect(index()).toEqual(after)
    expect(readdirSync(folder).toSorted()).toEqual(['sessions.json', 't.deleted.jsonl'])
  },
)

test.each([
  ['user:main:a', 'Invalid sessionKey: user:main:a'],
  ['agent:..:a', 'Invalid sessionKey: agent:..:a'],
  ['agent:main', 'sessionKey has too few parts: agent:main'],
  ['agent:main:unknown', 'Cannot resolve file for session: agent:main:unknown'],
  ['agent:main:climbs', 'Cannot resolve file for session: agent:main:climbs'],
  ['agent:new:a', 'Cannot resolve file for session: agent:new:a'],
])('%s is refused, and nothing changes', async (key, message) => {
  // This entry leads three folders up, out of the sessions folder to `.openclaw/t`, and must be
  // refused although the index lists it.
  const before = { 'agent:main:climbs': '../../../t' }
  write(before)
  await expect(deleteSession(key)).rejects.toThrow(message)
  expect(index()).toEqual(before)
  expect(existsSync(home.at('.openclaw/agents/new'))).toBe(false)
})

test('a session that stands in no file is deleted by the gateway, and an agent’s main one is emptied', async () => {
  rpc.mockResolvedValue({ ok: true, deleted: true })
  await deleteSession(KEY)
  await deleteSession('agent:main:main')
  expect(rpc.mock.calls).toEqual([
    ['sessions.delete', { key: KEY }],
    ['sessions.reset', { key: 'agent:main:main' }],
  ])
  // Going through the gateway creates no index file as a side effect.
  expect(readdirSync(folder)).toEqual([])
  rpc.mockRejectedValue(new Error('still active'))
  await expect(deleteSession(KEY)).rejects.toThrow('still active')
})

test('files that an earlier runtime has left beside a database stay as they are', async () => {
  write({ [KEY]: 't' })
  // The database file alone decides here: the index lists the session and its transcript exists,
  // yet the gateway is asked.
  home.write('.openclaw/agents/main/agent/openclaw-agent.sqlite', '')
  rpc.mockResolvedValue({ ok: true, deleted: true })
  await deleteSession(KEY)
  expect(rpc).toHaveBeenCalledWith('sessions.delete', { key: KEY })
  expect(index()).toEqual({ [KEY]: 't' })
  expect(readdirSync(folder).toSorted()).toEqual(['sessions.json', 't.jsonl'])
})

test('a session that can’t leave the index keeps its transcript', async () => {
  write({ [KEY]: 't' })
  // Applies the change to a parsed copy and then fails, so the index on disk stays whole. A
  // transcript renamed before the index is written, or during the change, would be noticed below.
  const onFullDisk = async (path: string, change: (index: JsonObject) => unknown) => {
    await change(JSON.parse(readFileSync(path, 'utf8')) as JsonObject)
    throw new Error('ENOSPC')
  }
  await expect(deleteSession(KEY, onFullDisk as typeof editRuntimeFile)).rejects.toThrow('ENOSPC')
  writeFileSync(join(folder, 'sessions.json'), '{"half')
  await expect(deleteSession(KEY)).rejects.toThrow('holds no valid JSON')
  expect(readdirSync(folder).toSorted()).toEqual(['sessions.json', 't.jsonl'])
})

test('a session that comes back and is deleted again replaces no kept transcript', async () => {
  write({ [KEY]: 't' })
  writeFileSync(join(folder, 't.jsonl'), 'whole')
  await deleteSession(KEY)
  write({ [KEY]: 't' })
  // The second transcript holds `{}` and needs a name of its own. Three files remain: the index
  // and two kept transcripts.
  await deleteSession(KEY)
  expect(readFileSync(join(folder, 't.deleted.jsonl'), 'utf8')).toBe('whole')
  expect(readdirSync(folder)).toHaveLength(3)
})

test('a session whose transcript is gone can be deleted', async () => {
  // No `gone.jsonl` exists, and that must not keep the entry in the index.
  write({ [KEY]: 'gone' })
  await deleteSession(KEY)
  expect(index()).toEqual({})
})
