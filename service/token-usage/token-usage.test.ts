import { utimesSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { getRecentTokenUsageHistory, getTokenUsageContent, sessionIdOf } from './token-usage-history'
import { readUsage } from './usage-record'

const home = useRuntimeHome()

/** The first line's time is minute 0, the second line's minute 1, and so on. */
function writeTranscript(path: string, modifiedAt: number, lines: unknown[]): void {
  const file = `.openclaw/agents/${path}`
  const written = lines.map((line, minute) =>
    typeof line === 'string'
      ? line
      : JSON.stringify({ timestamp: new Date(minute * 60_000).toISOString(), message: line }),
  )
  home.write(file, written.join('\r\n'))
  utimesSync(home.at(file), modifiedAt, modifiedAt)
}

const reply = (model: unknown, usage: unknown = { input: 1 }, more: object = {}) => ({
  role: 'assistant',
  model,
  usage,
  ...more,
})
const modelsOf = async (limit?: unknown) =>
  (await getRecentTokenUsageHistory({ limit })).map(({ model }) => model)

test.each([
  [null, { usageStatus: 'error', totalTokens: 0 }],
  [[{ input: 1 }], { usageStatus: 'error' }],
  [{}, { usageStatus: 'missing', totalTokens: 0 }],
  [{ input: ' ', total: true }, { usageStatus: 'missing' }],
  [
    { prompt_tokens: 10, completion_tokens: 5 },
    { inputTokens: 10, outputTokens: 5, totalTokens: 15 },
  ],
  [
    { input: '12', totalTokens: 100 },
    { usageStatus: 'available', inputTokens: 12, totalTokens: 100 },
  ],
  [{ cost: { total: 0.5 } }, { usageStatus: 'available', totalTokens: 0, costUsd: 0.5 }],
])('the figures %j read as %j', (usage, read) => expect(readUsage(usage)).toMatchObject(read))

test.each([
  ['s.jsonl', 's'],
  ['s.deleted.jsonl', 's'],
  ['s.jsonl.reset.2026-01-01', 's'],
  ['s.jsonl.deleted.2026-01-01', 's'],
  ['sessions.json', ''],
])('%s is the transcript of the session "%s"', (name, id) => expect(sessionIdOf(name)).toBe(id))

test('calls are found in the transcripts of every agent, the newest first', async () => {
  home.store({ agents: { list: [{ id: 'main' }, { id: '../..' }] } })
  writeTranscript('main/sessions/old.jsonl', 1, [reply('a'), { role: 'user', usage: {} }, reply('b')])
  writeTranscript('gone/sessions/new.deleted.jsonl', 2, [
    '{"half a line with "usage"',
    reply('c', null),
    'null',
    reply(7),
    {
      role: 'toolResult',
      model: 'x',
      details: { usage: { total: 3 }, externalContent: { provider: 'search' } },
    },
  ])
  expect(await getRecentTokenUsageHistory()).toMatchObject([
    { agentId: 'gone', sessionId: 'new', model: 'x', provider: 'search', totalTokens: 3 },
    { agentId: 'gone', timestamp: '1970-01-01T00:03:00.000Z' },
    { agentId: 'main', sessionId: 'old', model: 'b' },
    { agentId: 'gone', model: 'c', usageStatus: 'error' },
    { agentId: 'main', model: 'a' },
  ])
  // With a limit, the transcript changed last comes first.
  expect(await modelsOf(2)).toEqual(['x', undefined])
  expect(await modelsOf(-3)).toEqual(['x'])
  expect(await modelsOf('2')).toHaveLength(5)
})

test('the gateway tells of sessions without a file: what each model had on each day', async () => {
  writeTranscript('main/sessions/old.jsonl', 1, [reply('a')])
  // An earlier runtime has left it. The session has gone on since then.
  writeTranscript('main/sessions/new.jsonl', 1, [reply('b')])
  const day = { date: '2027-01-02', input: 40, output: 20, totalTokens: 60 }
  const models = [
    { date: day.date, provider: 'p', model: 'b', tokens: 45, cost: 0.5 },
    { date: day.date, model: 'c', tokens: 15, cost: 0 },
    { date: '2027-01-03', model: 'd', tokens: 0 },
  ]
  const lastActivity = new Date(2027, 0, 2, 12).getTime()
  const usage = { lastActivity, dailyBreakdown: [day], dailyModelUsage: models }
  const sessions = [{ sessionId: 'new', agentId: 'main', usage }]
  const rpc = vi.fn<() => Promise<unknown>>(async () => ({ sessions }))
  // As long as it counts, it tells nothing of some sessions, or only what it knew an hour ago.
  rpc.mockResolvedValueOnce({ cacheStatus: { status: 'refreshing' }, sessions: [{ usage: null }] })
  rpc.mockResolvedValueOnce({ updatedAt: Date.now() - 3_600_000, sessions: [] })
  const gateway = { isConnected: () => true, rpc }
  const timestamp = new Date(lastActivity).toISOString()
  expect(await getRecentTokenUsageHistory({ gateway })).toMatchObject([
    {
      timestamp,
      sessionId: 'new',
      provider: 'p',
      model: 'b',
      totalTokens: 45,
      inputTokens: 30,
      costUsd: 0.5,
    },
    { timestamp, sessionId: 'new', model: 'c', totalTokens: 15, outputTokens: 5 },
    { sessionId: 'old', model: 'a' },
  ])
  expect(await getRecentTokenUsageHistory({ gateway, limit: 1 })).toMatchObject([{ model: 'b' }])
  rpc.mockRejectedValueOnce(new Error("invalid sessions.usage params: at root: unexpected property 'range'"))
  expect(await getRecentTokenUsageHistory({ gateway })).toMatchObject([{ model: 'b' }, { model: 'a' }])
  // A list that lacks most calls would look like a whole one.
  rpc.mockRejectedValueOnce(new Error('RPC timeout: sessions.usage'))
  await expect(getRecentTokenUsageHistory({ gateway })).rejects.toThrow('RPC timeout')
})

test('what a model wrote is told in words, and only where it is wanted', async () => {
  const content = [
    { type: 'thinking', thinking: ' Hm. ' },
    { text: 'Yes.' },
    { type: 'toolCall', name: 'look' },
    { content: [], thinking: 'unheard' },
  ]
  // Longer than the pieces in which the file is read.
  const long = 'é'.repeat(200_000)
  writeTranscript('main/sessions/s.jsonl', 1, [
    reply('a', {}, { content }),
    reply('b', {}, { content: long }),
  ])
  const [second, first] = await getRecentTokenUsageHistory()
  expect(first?.content).toBe('Hm.\n\nYes.\n\n{\n  "type": "toolCall",\n  "name": "look"\n}')
  expect(second?.content).toBe(long)
  const [call = second] = await getRecentTokenUsageHistory({ withContent: false })
  expect(call).toMatchObject({ model: 'b', hasContent: true })
  expect(call).not.toHaveProperty('content')
  expect(call && (await getTokenUsageContent(call))).toBe(long)
})
