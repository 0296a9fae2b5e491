/*
 * Runs the agents store against a fake service that replies from `answers`, which the test fills
 * before each request. It covers a change that succeeds, one that is refused, and a deletion that
 * overtakes a list request.
 */
import { expect, test } from 'vitest'
import { fakeService } from '../../base/cloud/fake-page'
import { useAgentsStore } from './agents-store'

/** Answers of the local HTTP API, by "<method> <path>". */
const answers: Record<string, unknown> = {}
fakeService(({ method, path }) => answers[`${method} ${path}`])

const store = () => useAgentsStore.getState()
const listOf = (...ids: string[]) => ({ success: true, agents: ids.map(id => ({ id })) })

test('every change brings the new list; a refusal changes nothing and says why', async () => {
  answers['POST /api/agents'] = listOf('main', 'a/b')
  await store().createAgent('A b')
  expect(store()).toMatchObject({ agents: [{ id: 'main' }, { id: 'a/b' }], channelOwners: {} })
  // The slash in the id has to be encoded, or it would split the path into one more segment.
  answers['DELETE /api/agents/a%2Fb'] = { success: false, error: 'Error: It is at work' }
  await expect(store().deleteAgent('a/b')).rejects.toThrow('It is at work')
  expect(store()).toMatchObject({ agents: [{ id: 'main' }, { id: 'a/b' }], error: 'Error: It is at work' })

  // The old list arrives when the agent is deleted already.
  let answerList = (_list: unknown) => {}
  // Keeps the list request pending until answerList is called, so that the deletion can finish in
  // between.
  answers['GET /api/agents'] = new Promise(resolve => (answerList = resolve))
  const fetching = store().fetchAgents()
  answers['DELETE /api/agents/a%2Fb'] = listOf('main')
  await store().deleteAgent('a/b')
  answers['GET /api/agents'] = listOf('main')
  answerList(listOf('main', 'a/b'))
  await fetching
  // The late list must not bring 'a/b' back.
  expect(store()).toMatchObject({ agents: [{ id: 'main' }], loading: false, error: undefined })
})
