import { expect, test } from 'vitest'
import { useRuntimeHome } from '../runtime-files/runtime-home'
import { getAllSkillConfigs, updateSkillConfig } from './skill-config'

const home = useRuntimeHome()
const CONFIG = '.openclaw/openclaw.json'

test.each([
  [{ apiKey: ' new ' }, { enabled: false, apiKey: 'new', env: { OLD: '1' } }],
  [{ apiKey: ' ' }, { enabled: false, env: { OLD: '1' } }],
  [{ env: { ' A ': ' 1 ', B: ' ', ' ': '2' } }, { enabled: false, apiKey: 'old', env: { A: '1' } }],
  [{ env: {} }, { enabled: false, apiKey: 'old' }],
  [{}, { enabled: false, apiKey: 'old', env: { OLD: '1' } }],
])('the update %j changes only what it names', async (update, entry) => {
  const other = { gateway: { port: 1 }, skills: { load: 'x', entries: { b: {} } } }
  const entries = { ...other.skills.entries, a: { enabled: false, apiKey: 'old', env: { OLD: '1' } } }
  home.store({ ...other, skills: { ...other.skills, entries } })
  expect(await updateSkillConfig('a', update)).toEqual({ success: true })
  expect(JSON.parse(home.read(CONFIG))).toEqual({
    ...other,
    skills: { load: 'x', entries: { a: entry, b: {} } },
  })
})

test('a form saves only the texts that it shows, and leaves what else the user wrote', async () => {
  const env = { DEBUG: true, PREFIX: '- ', EMPTY: '', RETRIES: 3, BASE: 'a', OLD: 'x' }
  home.store({ skills: { entries: { a: { apiKey: { source: 'env', id: 'KEY' }, env } } } })
  const shown = { PREFIX: '-', EMPTY: '', BASE: 'b', RETRIES: '5' }
  await updateSkillConfig('a', { apiKey: '', env: shown })
  expect(home.stored('skills', 'entries', 'a')).toEqual({
    apiKey: { source: 'env', id: 'KEY' },
    env: { DEBUG: true, PREFIX: '- ', EMPTY: '', RETRIES: '5', BASE: 'b' },
  })
})

test('what somebody has written since the form was filled in stays', async () => {
  const env = { HAND: '华东📦', CHANGED: 'by hand', KEPT: '1', EDITED: 'by hand', REMOVED: 'by hand' }
  home.store({ skills: { entries: { a: { apiKey: 'by hand', env } } } })
  const shown = { apiKey: 'old', env: { CHANGED: '1', KEPT: '1', EDITED: '1', REMOVED: '1', GONE: '1' } }
  const form = { apiKey: 'old', env: { CHANGED: '1', KEPT: '1', EDITED: '2', GONE: '1', NEW: '3' } }
  await updateSkillConfig('a', { ...form, shown })
  expect(home.stored('skills', 'entries', 'a')).toEqual({
    apiKey: 'by hand',
    env: { HAND: '华东📦', CHANGED: 'by hand', KEPT: '1', EDITED: '2', NEW: '3' },
  })
})

test('a skill without a name, or a configuration that is broken, is refused; nothing is written', async () => {
  for (const [key, text] of [
    [undefined, '{"a":1}'],
    [' ', '{"a":1}'],
    ['a', '{half'],
    ['a', '{"skills":{"entries":[{"id":"b"}]}}'],
  ]) {
    home.write(CONFIG, text)
    expect(await updateSkillConfig(key, { apiKey: 'k' })).toMatchObject({ success: false })
    expect(home.read(CONFIG)).toBe(text)
  }
  for (const entries of [null, []]) {
    home.store({ skills: { entries } })
    expect(await updateSkillConfig('a', { apiKey: 'k' })).toEqual({ success: true })
  }
  home.write(CONFIG, '{half')
  await expect(getAllSkillConfigs()).rejects.toThrow('holds no valid JSON')
})
