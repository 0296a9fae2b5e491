/*
 * Tests the skills store against a fake service that logs every request in `calls` and answers it
 * from `answers`, by RPC method or HTTP path. Tests replace entries between steps to make a
 * request fail, hang or answer late. Log, answers and the store's state are reset before each
 * test, but the variables inside the store's closure, such as `isKnown`, live on from one test to
 * the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeService } from '../../base/cloud/fake-page'
import { useSkillsStore } from './skills-store'

const calls: string[] = []
/** What the gateway and the local HTTP API answer. */
let answers: Record<string, unknown>
// An entry may be a plain value, a promise that holds the request up, or an `Error`, which is
// thrown as a failed request.
fakeService(async ({ path }) => {
  calls.push(path)
  const answer = await answers[path]
  if (answer instanceof Error) throw answer
  return answer
})

/** An answer that comes when the test resolves it. */
function later() {
  // The promise's callback runs at once, so the real `resolve` is in place before `later` returns.
  let resolve = (_answer: unknown) => {}
  const promise = new Promise<unknown>(done => (resolve = done))
  return { promise, resolve }
}

const store = () => useSkillsStore.getState()
/**
 * Taken before any test runs; it holds the actions as well as the data.
 */
const initial = store()
beforeEach(() => {
  calls.length = 0
  useSkillsStore.setState(initial)
  answers = {
    'skills.status': {
      skills: [
        { skillKey: 'mail', name: 'Mail', version: 3, config: { a: 1, b: 1 }, bundled: true, always: true },
        { name: 'without a key' },
        null,
      ],
    },
    'skills.update': {},
    '/api/clawhub/list': {
      success: true,
      results: [
        { slug: 'mail', version: '9', source: 'openclaw-managed', baseDir: '/mail' },
        { slug: 'new', version: '1.0', source: 'openclaw-managed', baseDir: '/new' },
      ],
    },
    '/api/skills/configs': { mail: { b: 2 } },
  }
})

test('the list joins the runtime’s skills with the installed ones and their settings', async () => {
  await store().fetchSkills()
  // The array must match in length too, so the entry without a key and the null are gone. "mail"
  // keeps the runtime's version 3, not the registry's 9, but takes its folder from the registry;
  // the separate settings turn `b` from 1 into 2.
  expect(store().skills).toMatchObject([
    { id: 'mail', name: 'Mail', version: '3', enabled: true, baseDir: '/mail', config: { a: 1, b: 2 } },
    { id: 'new', icon: '⌛', enabled: false, description: 'Recently installed, initializing...' },
  ])
  // "mail" is core because it is both bundled and always on. The refusal must come before any
  // request, as the next line checks.
  await expect(store().disableSkill('mail')).rejects.toThrow('Cannot disable core skill')
  expect(calls).not.toContain('skills.update')
})

test('an error disappears with the next success, and a failing registry alone is no error', async () => {
  const { 'skills.status': status } = answers
  answers['skills.status'] = new Error('Gateway not connected')
  await store().fetchSkills()
  // This error is neither a timeout nor a rate limit, so the key is the general one, without
  // "fetch" in front.
  expect(store()).toMatchObject({ skills: [], loading: false, error: 'rateLimitError' })
  answers['skills.status'] = status
  answers['/api/clawhub/list'] = { success: false, error: 'Error: timed out' }
  await store().fetchSkills()
  expect(store()).toMatchObject({ skills: [{ id: 'mail' }], error: undefined })
})

test('two clicks install once, and a failure gives the key of its text', async () => {
  answers['/api/clawhub/install'] = { success: true }
  // Both calls are made before anything is awaited, so the second finds the first one's work still
  // running and shares it.
  const clicks = [store().installSkill('new'), store().installSkill('new')]
  expect(store().installing).toEqual({ new: true })
  await Promise.all(clicks)
  expect(calls.filter(name => name === '/api/clawhub/install')).toHaveLength(1)
  expect(store().installing).toEqual({})
  answers['/api/clawhub/install'] = { success: false, error: 'Error: ClawHub timed out after 300s' }
  // The anchors demand the bare key, since `installSkill` in the actions builds a text key from
  // the message.
  await expect(store().installSkill('new')).rejects.toThrow(/^installTimeoutError$/)
})

test('the list shows installations and removals even without the gateway', async () => {
  await store().fetchSkills()
  // The reload after each change now fails, so the store has to add "maps" and drop "new" in its
  // own list.
  answers['skills.status'] = new Error('Gateway not connected')
  answers['/api/clawhub/install'] = answers['/api/clawhub/uninstall'] = { success: true }
  await store().installSkill('maps')
  expect(store().skills.map(({ id }) => id)).toEqual(['mail', 'new', 'maps'])
  await store().uninstallSkill({ slug: 'new' })
  expect(store().skills.map(({ id }) => id)).toEqual(['mail', 'maps'])
})

test('a saved key is known at once, even while the gateway hangs', async () => {
  await store().fetchSkills()
  answers['skills.status'] = later().promise
  answers['/api/skills/config'] = { success: true }
  // If saving waited for the reload it starts, this line would never finish. The new form is laid
  // over the old settings, so `a` and `b` remain.
  await store().saveConfig('mail', { apiKey: 'key-1', env: { BASE: 'x' } }, { apiKey: '', env: {} })
  expect(store().skills[0]?.config).toEqual({ a: 1, b: 2, apiKey: 'key-1', env: { BASE: 'x' } })
})

test('the later of two searches counts, and an older list doesn’t switch a skill back', async () => {
  const early = later()
  answers['/api/clawhub/search'] = early.promise
  const first = store().searchSkills('a')
  answers['/api/clawhub/search'] = { success: true, results: [{ slug: 'b' }] }
  await store().searchSkills('b')
  // The first search is released after the second has finished; its result must be dropped, or "a"
  // would replace "b".
  early.resolve({ success: true, results: [{ slug: 'a' }] })
  await first
  expect(store()).toMatchObject({ searchResults: [{ slug: 'b' }], searching: false })

  await store().fetchSkills()
  const list = later()
  const { 'skills.status': before } = answers
  answers['skills.status'] = list.promise
  const fetching = store().fetchSkills()
  await vi.waitFor(() => expect(calls.at(-1)).toBe('/api/skills/configs'))
  await store().enableSkill('new')
  // Must be in place before the old list is released. Enabling "new" replaced the store's array,
  // so `fetchSkills` discards the first answer, in which the runtime doesn't know "new" and it
  // would show as off, and asks again. The second answer names only "new"; "mail" then comes from
  // the registry and stands last.
  answers['skills.status'] = { skills: [{ skillKey: 'new' }] }
  list.resolve(before)
  await fetching
  expect(store().skills).toMatchObject([{ id: 'new', enabled: true }, { id: 'mail' }])
})
