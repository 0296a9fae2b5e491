import { readdirSync, utimesSync } from 'node:fs'
import { expect, test } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { prepareTalkTakeover } from './talk-takeover'

const home = useRuntimeHome()
const FOLDER = '.openclaw/agents/anna/sessions'

const header = '{"type":"session","version":3,"id":"s"}'
const said = (role: string, text: string, stopReason?: string) =>
  JSON.stringify({ type: 'message', message: { role, content: text, stopReason } })
const question = said('user', '春眠不觉晓的下一句？')
const broken = said('assistant', '处处闻', 'aborted')
const lines = (...records: string[]) => records.map(record => `${record}\n`).join('')

test('what the user has stopped is over, and its talk begins once', async () => {
  const copy = said('assistant', '处处闻', 'stop')
  home.write(`${FOLDER}/first.jsonl`, lines(header, copy, header, question, broken))
  home.write(`${FOLDER}/later.jsonl`, lines(header, question, copy, broken, '{"type":"custom"}'))
  const atWork = lines(header, question, broken, question)
  home.write(`${FOLDER}/at-work.jsonl`, atWork)
  const running = (sessionId: string) => ({ sessionId, status: 'running', label: '诗 🌸' })
  const index = { a: running('first'), b: running('later'), c: running('at-work'), d: running('unwritten') }
  home.write(`${FOLDER}/sessions.json`, index)

  await prepareTalkTakeover()
  expect(home.read(`${FOLDER}/first.jsonl`)).toBe(lines(header, copy, question, broken))
  expect(home.read(`${FOLDER}/at-work.jsonl`)).toBe(atWork)
  expect(JSON.parse(home.read(`${FOLDER}/sessions.json`))).toEqual({
    ...index,
    a: { ...index.a, status: 'done' },
    b: { ...index.b, status: 'done' },
  })
})

test('a deleted talk gets the name that the runtime gives to one', async () => {
  home.write(`${FOLDER}/sessions.json`, {})
  home.write(`${FOLDER}/gone.deleted.jsonl`, lines(header, question))
  const deletedAt = new Date('2026-04-03T10:12:07.000Z')
  utimesSync(home.at(FOLDER, 'gone.deleted.jsonl'), deletedAt, deletedAt)
  await prepareTalkTakeover()
  expect(readdirSync(home.at(FOLDER))).toEqual([
    'gone.jsonl.deleted.2026-04-03T10-12-07.000Z',
    'sessions.json',
  ])
})
