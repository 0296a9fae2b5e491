import { expect, test } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { readCronSessionHistory } from './session-history'
import { parseCronSessionKey } from './session-key'

const home = useRuntimeHome()

async function historyOf(sessionKey: string, jobs?: object[], limit = 200, entries?: object[]) {
  const gateway = {
    async rpc(method: string) {
      const answer = method === 'cron.runs' ? entries && { entries } : jobs && { jobs }
      if (!answer) throw new Error('Gateway not connected')
      return answer
    },
  }
  const ref = parseCronSessionKey(sessionKey)
  if (!ref) throw new Error(`no key: ${sessionKey}`)
  return readCronSessionHistory(gateway, sessionKey, ref, limit)
}

const writeRuns = (runs: object[]) =>
  home.write(
    '.openclaw/cron/runs/j.jsonl',
    `{broken\r\n${runs.map(run => JSON.stringify(run)).join('\r\n')}\n`,
  )

test.each([
  ['agent::cron:j', { agentId: 'main', jobId: 'j' }],
  ['agent:a:cron:j:run:s', { agentId: 'a', jobId: 'j', runSessionId: 's' }],
  ['agent:a:cron:j:run', undefined],
  ['agent:a:cron:j:run:', undefined],
  ['agent:a:cron:', undefined],
  ['agent:..:cron:j', undefined],
  ['agent:a:cron:b/../j', undefined],
  ['agent:a:main', undefined],
])('the key %s names %j', (key, ref) => expect(parseCronSessionKey(key)).toEqual(ref))

test('the history tells the task and its runs in the order of their times', async () => {
  const jobs = [{ id: 'j', name: ' Briefing ', payload: { text: 'News' } }]
  const runs = [
    { jobId: 'j', action: 'finished', ts: 1_700_000_020, status: 'ERROR', error: 'No model' },
    { jobId: 'j', action: 'started', ts: 1_700_000_000 },
    { jobId: 'other', ts: 1_700_000_000, summary: 'Not ours' },
    { jobId: 'j', ts: 1e30, summary: 'At no time' },
    {
      ...{ jobId: 'j', ts: 1_700_000_010_000, runAtMs: 1_700_000_008_000, status: 'ok', summary: 'All well' },
      ...{ durationMs: 1530, provider: 'p', model: 'm', sessionId: 's' },
    },
  ]
  const task = {
    ...{ id: 'cron-meta-j', role: 'system', timestamp: 1_700_000_007_999 },
    content: 'Scheduled task: Briefing\nPrompt: News',
  }
  const good = {
    ...{ id: 'cron-run-s', role: 'assistant', timestamp: 1_700_000_010_000 },
    content: 'All well\n\nDuration: 1.5s | Model: p/m',
  }
  const bad = { role: 'system', isError: true, content: 'Run failed: No model', timestamp: 1_700_000_020_000 }
  // Not every runtime writes a log of its own.
  expect(await historyOf('agent:main:cron:j', jobs, 200, runs)).toMatchObject([task, good, bad])
  writeRuns(runs)
  expect(await historyOf('agent:main:cron:j', jobs)).toMatchObject([task, good, bad])
  expect(await historyOf('agent:main:cron:j', jobs, 1)).toMatchObject([bad])
  expect(await historyOf('agent:main:cron:j:run:s', jobs)).toEqual([task, good])
})

test('without runs the history says why there are none', async () => {
  const key = 'agent:main:cron:j'
  expect(await historyOf(key)).toMatchObject([{ id: 'cron-empty-j' }])
  expect(await historyOf(key, [{ id: 'j', name: 'Briefing', state: { runningAtMs: 5000 } }])).toMatchObject([
    { id: 'cron-meta-j', timestamp: 4_999_999 },
    { id: 'cron-running-j', timestamp: 5_000_000 },
  ])
  // The runtime's index may be a list, too.
  const entry = { label: 'Cron: Briefing', updatedAt: '2026-01-02T03:04:05Z' }
  for (const index of [{ [key]: entry }, { sessions: [{ ...entry, sessionKey: key }] }]) {
    home.write('.openclaw/agents/main/sessions/sessions.json', index)
    expect(await historyOf(key)).toMatchObject([{ content: 'Scheduled task: Briefing' }])
  }
})
