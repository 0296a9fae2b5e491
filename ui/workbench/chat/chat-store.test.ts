import type { AgentSummary } from '#contract/agents'
import { beforeEach, expect, test, vi } from 'vitest'
import { fakeService, takeToasts } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { ownRecords } from '../../base/cloud/own-records'
import { tellGatewayListeners } from '../../base/stores/gateway-listeners'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { useAgentsStore } from '../agents/agents-store'
import { selectView, useChatStore } from './chat-store'
import { unlistedTalks } from './talk-rules'

/** What the service process and the gateway answer, by path or method. An `Error` is thrown. */
const answers = new Map<string, (params: Record<string, unknown>) => unknown>()
const asked: string[] = []
fakeService(async ({ method, path, body }) => {
  asked.push([path, body.sessionKey].filter(Boolean).join(' '))
  const answer = await answers.get(path)?.(body)
  if (answer instanceof Error) throw answer
  return answer ?? (method === 'RPC' ? undefined : { success: true })
})

const store = () => useChatStore.getState()
const words = () => store().messages.map(({ content: [block] }) => block?.type === 'text' && block.text)
const say = (text: string) => {
  store().write({ text })
  return store().sendMessage()
}
/** The gateway lists only the latest talk if it isn't asked for more. */
const listed = (...sessions: object[]) =>
  answers.set('sessions.list', ({ limit = 1 }) => ({ sessions: sessions.slice(0, Number(limit)) }))
const talk = (...messages: string[]) => ({
  messages: messages.map((content, place) => ({
    role: place % 2 ? 'assistant' : 'user',
    content,
    timestamp: 2e12 + place,
  })),
})

const TASK = 'agent:main:cron:7'

let users = 0
const somebodyElseSignsIn = () =>
  useAuthStore.getState().login({ email: `user-${users++}@kelvane.test`, name: '' }, 'token')

const reload = () => {
  vi.resetModules()
  return import('./chat-store')
}

vi.useFakeTimers({ now: 2e12 + 100 })
const settle = () => vi.advanceTimersByTimeAsync(3000)

beforeEach(async () => {
  somebodyElseSignsIn()
  takeToasts()
  answers.clear()
  listed({ key: 'agent:main:a', updatedAt: 2e12 }, { key: 'agent:main:b', updatedAt: 2e12 })
  answers.set('chat.history', ({ sessionKey }) => {
    const [, name] = /:([ab])$/.exec(String(sessionKey)) ?? []
    return name ? talk(`About ${name}`, 'Yes') : talk()
  })
  await Promise.all([store().connect(), settle()])
  store().switchSession('agent:main:a')
  await settle()
  asked.length = 0
})

test('a talk’s name is looked up once, and again when something has happened in it or somebody else signs in', async () => {
  expect(store().sessionLabels).toEqual({ 'agent:main:a': 'About a', 'agent:main:b': 'About b' })
  await store().loadSessions()
  await settle()
  expect(asked).toEqual(['sessions.list'])
  listed({ key: 'agent:main:a', updatedAt: 2e12 }, { key: 'agent:main:b', updatedAt: 2e12 + 9 })
  await store().loadSessions()
  await settle()
  expect(asked).toEqual(['sessions.list', 'sessions.list', 'chat.history agent:main:b'])

  somebodyElseSignsIn()
  expect(store().sessionLabels).toEqual({})
  await store().loadSessions()
  await settle()
  expect(store().sessionLabels).toEqual({ 'agent:main:a': 'About a', 'agent:main:b': 'About b' })
})

test.each([
  { role: 'assistant', content: '总结新闻', provenance: { sourceTool: 'cron' } },
  { role: 'user', content: '[cron:7 早报 🌅] 总结新闻' },
])('a talk is named after what people say in it, not after a scheduled task’s words: %j', async question => {
  const record: object[] = [question, { role: 'assistant', content: 'None' }]
  const names: unknown[] = []
  const note = () => names.push(store().sessionLabels[TASK])
  answers.set('chat.history', () => ({ messages: record }))
  listed({ key: TASK, label: 'Cron: 早报 🌅' })
  await Promise.all([store().loadSessions(), settle()])
  note()
  store().switchSession(TASK)
  await settle()
  note()
  record.push({ role: 'user', content: '下午呢？' })
  await Promise.all([store().refresh(), settle()])
  note()
  expect(names).toEqual(['', '', '下午呢？'])
})

test('a talk that is listed without a time is as old as its last message, also after an answer there', async () => {
  const [own, main] = ['agent:main:c', 'agent:research:main']
  let record = talk('About c', 'Yes')
  listed({ key: own }, { key: main })
  answers.set('chat.history', () => record)
  await Promise.all([store().loadSessions(), settle()])
  expect(store().sessionLastActivity).toEqual({ [own]: 2e12 + 1, [main]: 2e12 + 1 })

  record = talk('About c', 'Yes', 'And?', 'Also')
  const params = { sessionKey: main, runId: 'r', data: { phase: 'end' } }
  tellGatewayListeners.agentNotification({ method: 'agent', params })
  await settle()
  expect(store().sessionLastActivity).toEqual({ [own]: 2e12 + 1, [main]: 2e12 + 3 })

  // The record of a talk that was deleted meanwhile doesn't bring it back.
  let answerLate: (answer: unknown) => void = () => undefined
  answers.set('chat.history', () => new Promise(resolve => (answerLate = resolve)))
  listed({ key: own }, { key: main }, { key: 'agent:main:d' })
  await Promise.all([store().loadSessions(), settle()])
  listed({ key: own }, { key: main })
  await store().deleteSession('agent:main:d')
  answerLate(record)
  await settle()
  expect(unlistedTalks(store())).not.toContain('agent:main:d')
})

test.each([true, false])('a long answer is read whole, if the runtime allows it (%j)', async isAllowed => {
  answers.set('chat.history', ({ maxChars }) => {
    if (maxChars && !isAllowed)
      return new Error("invalid chat.history params: unexpected property 'maxChars'")
    return talk('Tell me all', maxChars ? 'All of it' : 'All…')
  })
  await Promise.all([store().refresh(), settle()])
  expect(words()).toEqual(['Tell me all', isAllowed ? 'All of it' : 'All…'])
})

test('an answer shows its thoughts as soon as the record has them', async () => {
  const answer = { role: 'assistant', content: [{ type: 'text', text: 'Sure' }], timestamp: 2e12 + 200 }
  const thought = { type: 'thinking', thinking: 'Is it?' }
  const stored = { ...answer, content: [thought, ...answer.content] }
  answers.set('chat.history', () => ({ messages: [...talk('About a', 'Yes').messages, stored] }))
  tellGatewayListeners.chatMessage({
    message: { sessionKey: 'agent:main:a', state: 'final', message: answer },
  })
  await settle()
  expect(store().messages.at(-1)?.content).toContainEqual(thought)
})

test('what somebody writes through a messaging channel is read when the record has it', async () => {
  await Promise.all([store().connect(), settle()])
  expect(asked.splice(0)).toContain('sessions.subscribe')
  answers.set('chat.history', () => talk('About a', 'Yes', '预算是多少？'))
  const tellStored = (message: object) =>
    tellGatewayListeners.messageStored({ sessionKey: 'agent:main:a', message })
  tellStored({ role: 'assistant', content: 'The end of an answer is told by itself' })
  await settle()
  expect(asked).toEqual([])
  tellStored({ role: 'user', content: '预算是多少？' })
  await settle()
  expect(words()).toEqual(['About a', 'Yes', '预算是多少？'])
})

test('messages stay when their record can’t be loaded, and a late record of another talk changes nothing', async () => {
  answers.set('chat.history', () => new Error('busy'))
  await Promise.all([store().refresh(), settle()])
  expect(words()).toEqual(['About a', 'Yes'])
  expect(store().error).toBe('busy')

  let answerLate: (answer: unknown) => void = () => undefined
  answers.set('chat.history', () => new Promise(resolve => (answerLate = resolve)))
  store().switchSession('agent:main:b')
  await settle()
  const late = answerLate
  store().newSession()
  late(talk('Too late'))
  tellGatewayListeners.chatMessage({
    message: {
      sessionKey: 'agent:main:b',
      runId: 'r',
      seq: 1,
      state: 'delta',
      message: { role: 'assistant', content: 'Late' },
    },
  })
  await settle()
  expect(store()).toMatchObject({ messages: [], sending: false, streamingMessage: undefined })
})

test('a talk that the gateway keeps back for long isn’t shown as an empty one, and may still come', async () => {
  let answerLate: (answer: unknown) => void = () => undefined
  answers.set('chat.history', () => new Promise(resolve => (answerLate = resolve)))
  store().switchSession('agent:main:b')
  await vi.advanceTimersByTimeAsync(16_000)
  expect(store()).toMatchObject({ messages: [], record: 'missing' })
  await say('Hello?')
  await vi.advanceTimersByTimeAsync(8000)
  expect(store()).toMatchObject({ messages: [{ role: 'user' }], record: 'missing' })
  answerLate(talk('About b'))
  await settle()
  expect(store().record).toBe('there')
  expect(words()).toEqual(['About b', 'Hello?'])

  somebodyElseSignsIn()
  const hanging: ((answer: unknown) => void)[] = []
  const hang = () => new Promise(resolve => hanging.push(resolve))
  answers.set('sessions.list', hang).set('chat.history', hang)
  void store().connect()
  await vi.advanceTimersByTimeAsync(31_000)
  expect(store().record).toBe('missing')
  for (const answer of hanging) answer({})
  await settle()
})

test('a talk leaves the list only when it was really deleted', async () => {
  answers.set('/api/sessions/delete', () => ({ success: false, error: 'Error: EACCES' }))
  await expect(store().deleteSession('agent:main:a')).rejects.toThrow('EACCES')
  // A gateway that hangs would write the deleted talk anew once it goes on.
  answers.delete('/api/sessions/delete')
  answers.set('chat.abort', () => new Error('RPC timeout: chat.abort'))
  useGatewayStore.setState({ status: { state: 'running', port: 18789 } })
  await expect(store().deleteSession('agent:main:a')).rejects.toThrow('RPC timeout')
  // It needn't be asked about a talk in which nothing was ever said.
  store().newSession()
  const key = store().currentSessionKey
  store().write({ text: 'Never sent' })
  const { useChatStore: reloaded } = await reload()
  const { useGatewayStore: gateway } = await import('../../base/stores/gateway-store')
  gateway.setState({ status: { state: 'running', port: 18789 } })
  for (const { getState } of [useChatStore, reloaded]) {
    await getState().deleteSession(key)
    expect(getState().drafts).toEqual({})
  }
  answers.delete('chat.abort')
  expect(store().sessions).toHaveLength(2)
  // The runtime has no file for a talk that was never stored, but it doesn't list such a talk either.
  answers.set('/api/sessions/delete', () => ({
    success: false,
    error: 'Cannot resolve file for session: agent:main:a',
  }))
  await expect(store().deleteSession('agent:main:a')).rejects.toThrow('Cannot resolve file')
  listed({ key: 'agent:main:b', updatedAt: 2e12 })
  await store().deleteSession('agent:main:a')
  await settle()
  expect(store()).toMatchObject({ sessions: [{ key: 'agent:main:b' }], currentSessionKey: 'agent:main:b' })
  expect(words()).toEqual(['About b', 'Yes'])
})

test('a deleted talk doesn’t come back with a list that was asked for before', async () => {
  const before = { sessions: store().sessions }
  answers.set('sessions.list', () => new Promise(resolve => setTimeout(resolve, 100, before)))
  void store().loadSessions()
  await store().deleteSession('agent:main:b')
  await vi.advanceTimersByTimeAsync(101)
  expect(store().sessions).toMatchObject([{ key: 'agent:main:a' }])
})

test('an answer is shown even if the runtime writes the talk’s key differently', async () => {
  answers.set('chat.send', () => ({ runId: 'r9' }))
  await say('And?')
  const message = { role: 'assistant', content: 'Also' }
  tellGatewayListeners.chatMessage({
    message: { sessionKey: 'a', runId: 'r9', seq: 1, state: 'final', message },
  })
  expect(words()).toEqual(['About a', 'Yes', 'And?', 'Also'])
})

test('a question that the gateway refuses is given back, and its talk stays a new one', async () => {
  answers.set('chat.send', () => new Error('busy'))
  store().newSession()
  const key = store().currentSessionKey
  await say('And?')
  expect(store()).toMatchObject({ messages: [], error: 'busy', sending: false })
  expect(store().drafts[key]?.text).toBe('And?')
  store().write({ text: '' })
  store().newSession()
  expect(store().currentSessionKey).toBe(key)
})

test('a question on its way is shown whenever its talk is opened, and given back wherever the user is', async () => {
  let refuse: (error: Error) => void = () => undefined
  answers.set('chat.send', () => new Promise((_, reject) => (refuse = reject)))
  const sent = say('And?')
  store().switchSession('agent:main:b')
  await settle()
  store().switchSession('agent:main:a')
  await settle()
  expect(words()).toEqual(['About a', 'Yes', 'And?'])
  expect(store().sending).toBe(true)

  store().switchSession('agent:main:b')
  refuse(new Error('Gateway not connected'))
  await sent
  expect(takeToasts()).toEqual([expect.stringContaining('And?')])
  store().switchSession('agent:main:a')
  await settle()
  expect(words()).toEqual(['About a', 'Yes'])
  expect(store().drafts).toMatchObject({ 'agent:main:a': { text: 'And?' } })
  const sentAgain = store().sendMessage()
  refuse(new Error('Gateway not connected'))
  await sentAgain
  expect(store().error).toBe('Failed to send message')
})

test('a talk that was deleted elsewhere leaves the history, also when its last question was given back', async () => {
  let refuse: (error: Error) => void = () => undefined
  answers.set('chat.send', () => new Promise((_, reject) => (refuse = reject)))
  const sent = say('And?')
  store().switchSession('agent:main:b')
  refuse(new Error('busy'))
  await sent
  store().write({ text: '' }, 'agent:main:a')
  await settle()
  listed({ key: 'agent:main:b' })
  await Promise.all([store().loadSessions(), settle()])
  expect(unlistedTalks(store())).toEqual([])
})

test('a question to another agent is soon seen in that agent’s talk, even if the gateway hangs', async () => {
  const never = () => new Promise(() => undefined)
  answers.set('chat.send', never).set('chat.history', never)
  store().write({ text: 'And you?' })
  void store().sendMessage('research')
  await settle()
  expect(store()).toMatchObject({
    currentSessionKey: 'agent:research:main',
    record: 'missing',
    sending: true,
  })
  expect(words()).toEqual(['And you?'])
})

test('after a reload of the window everything that was written is there again, but not for the next user', async () => {
  answers.set('chat.send', () => new Promise(() => undefined))
  store().newSession()
  void say('On its way')
  const key = store().currentSessionKey
  store().write({ text: 'Next' })
  const { getState: reloaded } = (await reload()).useChatStore
  expect(reloaded()).toMatchObject({ currentSessionKey: key, sentMessages: [] })
  expect(reloaded().drafts[key]?.text).toBe('On its way\nNext')
  // Only the gateway's list would tell that nothing was said in it yet.
  reloaded().write({ text: '' })
  await settle()
  reloaded().newSession()
  expect(reloaded().currentSessionKey).not.toBe(key)
  somebodyElseSignsIn()
  expect((await reload()).useChatStore.getState().drafts).toEqual({})
})

test('an expired login takes nothing of what was written, sent or attached from the user, and shows nobody their words', async () => {
  const replies: ((reply: unknown) => void)[] = []
  answers.set('chat.send', () => new Promise(resolve => replies.push(resolve)))
  const taken = say('Taken')
  store().switchSession('agent:main:b')
  const refused = say('Refused')
  store().newSession()
  const { currentSessionKey: key } = store()
  const file = { id: 'f', fileName: 'plan.pdf', mimeType: 'application/pdf', fileSize: 9, preview: null }
  store().write({
    text: 'Half a question',
    attachments: [{ ...file, stagedPath: '', status: 'staging', source: '/plan.pdf' }],
  })
  const { user, logout, login } = useAuthStore.getState()
  await logout({ skipServerLogout: true })
  replies[0]?.({ runId: 'r' })
  replies[1]?.(new Error('busy'))
  await Promise.all([taken, refused])
  store().changeFile('f', { stagedPath: '/m/plan.pdf', status: 'ready' })
  expect(takeToasts()).toEqual([])

  login({ email: user?.email.toUpperCase() ?? '', name: '' }, 'token')
  expect(store().currentSessionKey).toBe(key)
  expect(store().drafts).toMatchObject({
    [key]: { text: 'Half a question', attachments: [{ fileName: 'plan.pdf', status: 'ready' }] },
    'agent:main:b': { text: 'Refused' },
  })
  expect(store().drafts).not.toHaveProperty('agent:main:a')
})

test('the files of a message that is being written have their previews after a reload, but no letter stores them', async () => {
  const picture = {
    id: 'p',
    fileName: 'dock.png',
    mimeType: 'image/png',
    fileSize: 9,
    stagedPath: '/m/dock.png',
  }
  const preview = 'data:image/png;base64,AAAA'
  store().write({ attachments: [{ ...picture, preview, status: 'ready', source: '/dock.png' }] })
  expect(ownRecords.getItem('chat-drafts')).not.toContain(preview)
  answers.set('/api/files/thumbnails', () => ({ success: true, '/m/dock.png': { preview, fileSize: 9 } }))
  const { useChatStore: reloaded } = await reload()
  await settle()
  expect(reloaded.getState().drafts['agent:main:a']?.attachments).toMatchObject([{ ...picture, preview }])
  for (const damaged of ['{', 'null', '{"drafts":{"agent:main:a":7}}']) {
    ownRecords.setItem('chat-drafts', damaged)
    expect((await reload()).useChatStore.getState().currentSessionKey).toBe('agent:main:main')
  }
})

test('a deleted agent’s talk closes, also if the chat is loaded later, and what was written in it stays', async () => {
  const agents = (...ids: string[]) =>
    useAgentsStore.setState({ agents: ids.map(id => ({ id })) as AgentSummary[] })
  agents('main', 'sales')
  store().switchSession('agent:sales:main')
  store().write({ text: 'A long letter' })
  const kept = ownRecords.getItem('chat-drafts') ?? ''
  agents('main')
  expect(store().currentSessionKey).toBe('agent:main:a')
  expect(store().drafts).toMatchObject({ 'agent:main:a': { text: 'A long letter' } })

  await settle()
  ownRecords.setItem('chat-drafts', kept)
  vi.resetModules()
  const { useAgentsStore: laterAgents } = await import('../agents/agents-store')
  laterAgents.setState({ agents: [{ id: 'main' }] as AgentSummary[] })
  const { useChatStore: later } = await import('./chat-store')
  expect(later.getState().currentSessionKey).toBe('agent:main:main')
  expect(later.getState().drafts).toMatchObject({ 'agent:main:main': { text: 'A long letter' } })
})

test('questions that were lost together stand in the composer in their order', async () => {
  const refusals: ((error: Error) => void)[] = []
  const isOnItsWay = () => new Promise((_, reject) => refusals.push(reject))
  answers.set('chat.send', isOnItsWay)
  answers.set('chat.abort', isOnItsWay)
  const waiting = ['One', 'Two'].flatMap(text => [say(text), store().abortRun()])
  store().write({ text: 'Three' })
  for (const refuse of refusals) refuse(new Error('Gateway not connected'))
  await Promise.all(waiting)
  expect(store().drafts['agent:main:a']?.text).toBe('One\nTwo\nThree')
  expect(store().error).toBe('Failed to send message')
})

test('a question that was not confirmed in time is given back when the gateway ends, unless it was answered', async () => {
  answers.set('chat.send', () => new Error('RPC timeout: chat.send'))
  await say('Lost?')
  expect(words()).toContain('Lost?')
  tellGatewayListeners.interrupted('The gateway has ended')
  expect(words()).not.toContain('Lost?')
  expect(store().drafts).toMatchObject({ 'agent:main:a': { text: 'Lost?' } })

  await store().sendMessage()
  const question = { role: 'user', content: 'Lost?', timestamp: Date.now() }
  answers.set('chat.history', () => ({ messages: [...talk('About a', 'Yes').messages, question] }))
  await Promise.all([store().loadHistory(), settle()])
  tellGatewayListeners.interrupted('The gateway has ended')
  expect(words()).toEqual(['About a', 'Yes', 'Lost?'])
  expect(store().drafts).toEqual({})
})

test('an answer under way is awaited again when its talk is opened or the window reloaded, until it has ended', async () => {
  const isAwaited = async (key: string, { getState } = useChatStore) => {
    getState().switchSession(key)
    await settle()
    return getState().sending
  }
  const reloadWith = async (connectedAt: number) => {
    const { useChatStore: reloaded } = await reload()
    const { useGatewayStore: gateway } = await import('../../base/stores/gateway-store')
    gateway.setState({ status: { state: 'running', port: 18789, connectedAt } })
    await Promise.all([reloaded.getState().connect(), settle()])
    return reloaded
  }
  useGatewayStore.setState({ status: { state: 'running', port: 18789, connectedAt: 1 } })
  await say('Long work')
  answers.set('chat.history', ({ sessionKey }) =>
    sessionKey === 'agent:main:a' ? talk('About a', 'Yes', 'Long work') : talk('About b', 'Yes'),
  )
  expect(await isAwaited('agent:main:b')).toBe(false)
  // What a tool has found isn't the answer yet.
  const found = { role: 'toolResult', toolCallId: 'c', content: 'Three docks' }
  const finding = { sessionKey: 'agent:main:a', runId: 'r', state: 'final', message: found }
  tellGatewayListeners.chatMessage({ message: finding })
  expect(await isAwaited('agent:main:a')).toBe(true)
  const reloaded = await reloadWith(1)
  expect(reloaded.getState().sending).toBe(true)

  // The record tells the end of an answer whose last event got lost.
  answers.set('chat.history', () => talk('About a', 'Yes', 'Long work', 'Done'))
  expect(await isAwaited('agent:main:b', reloaded)).toBe(false)
  expect(await isAwaited('agent:main:a', reloaded)).toBe(false)

  // Somebody asks through a messaging channel. The gateway ends while the window is reloaded.
  answers.set('chat.history', () => talk('And you?'))
  const { tellGatewayListeners: tell } = await import('../../base/stores/gateway-listeners')
  const params = { sessionKey: 'agent:main:b', runId: 'r', data: { phase: 'started' } }
  tell.agentNotification({ method: 'agent', params })
  expect(await isAwaited('agent:main:b', reloaded)).toBe(true)
  expect((await reloadWith(2)).getState().sending).toBe(false)
})

test('the end of a tool isn’t that of the answer', async () => {
  answers.set('chat.send', () => ({ runId: 'r' }))
  await say('Search and write')
  const run = { sessionKey: 'agent:main:a', runId: 'r', data: { phase: 'end' } }
  tellGatewayListeners.agentNotification({ method: 'agent', params: { ...run, stream: 'item' } })
  expect(store().sending).toBe(true)
  tellGatewayListeners.agentNotification({ method: 'agent', params: { ...run, stream: 'lifecycle' } })
  expect(store().sending).toBe(false)
})

/** The runtime stores each question, and its runs fail before they have begun when `fail` is called. */
function failingRuns() {
  const record = [...talk('About a', 'Yes').messages] as object[]
  const sent: unknown[] = []
  answers.set('chat.history', () => ({ messages: [...record] }))
  answers.set('chat.send', ({ message: content, idempotencyKey: id }) => {
    sent.push(id)
    const stored = { idempotencyKey: `${String(id)}:user`, __openclaw: { id: sent.length } }
    record.push({ role: 'user', content, timestamp: Date.now(), ...stored })
    return { runId: id }
  })
  answers.set('sessions.rewind', ({ entryId }) => (entryId === 1 ? record.splice(2) : undefined))
  const fail = () => {
    const run = { sessionKey: 'agent:main:a', runId: sent.at(-1), seq: 1 }
    tellGatewayListeners.chatMessage({ message: { ...run, state: 'error', errorMessage: 'Busy' } })
  }
  return { record, sent, fail }
}

test('a question whose run fails before it has begun is asked once more, in its own place', async () => {
  const { record, sent, fail } = failingRuns()
  await say('And?')
  record.push({ role: 'custom', content: 'This turn ended before a reply' })
  fail()
  await settle()
  expect(sent).toHaveLength(2)
  expect(words()).toEqual(['About a', 'Yes', 'And?'])
  expect(store()).toMatchObject({ error: '', sending: true })
  expect(record).toHaveLength(3)
  fail()
  await settle()
  expect(sent).toHaveLength(2)
  expect(store()).toMatchObject({ error: 'Busy', sending: false })
})

test.each([
  ['before its run fails', -1],
  ['at once when it has failed', 0],
  ['a moment later', 500],
])('a question isn’t asked once more if its answer is stopped %s', async (_, ms) => {
  const { sent, fail } = failingRuns()
  await say('And?')
  if (ms < 0) await store().abortRun()
  fail()
  if (ms > 0) await vi.advanceTimersByTimeAsync(ms)
  if (ms >= 0) await store().abortRun()
  await settle()
  expect(sent).toHaveLength(1)
  expect(store().sending).toBe(false)
  const places = [...words(), store().drafts['agent:main:a']?.text]
  expect(places.filter(text => text === 'And?')).toHaveLength(1)
})

test('a question isn’t asked once more if the user has it back, or has deleted its talk', async () => {
  const { sent, fail } = failingRuns()
  const take = answers.get('chat.send')
  answers.set('chat.send', question => {
    take?.(question)
    return new Error('Gateway not connected')
  })
  await say('And?')
  fail()
  await settle()
  expect(sent).toHaveLength(1)
  expect(store()).toMatchObject({ sending: false, drafts: { 'agent:main:a': { text: 'And?' } } })

  answers.set('chat.send', params => take?.(params))
  await store().sendMessage()
  await store().deleteSession('agent:main:a')
  fail()
  await settle()
  expect(sent).toHaveLength(2)
  expect(unlistedTalks(store())).toEqual([])
})

test.each([
  ['in a copy of it', () => ({}), /^agent:main:session-/],
  ['there, where no copies are known', () => new Error("unexpected property 'fork'"), TASK],
  ['there, when its record is gone', () => new Error(`unknown parent session: ${TASK}`), TASK],
])('what is said in a scheduled task’s talk is answered %s', async (_, copy, place) => {
  answers.set('sessions.create', copy)
  const sentTo: unknown[] = []
  answers.set('chat.send', ({ sessionKey }) => void sentTo.push(sessionKey))
  store().switchSession(TASK)
  await say('下午呢？')
  await settle()
  expect(sentTo).toEqual([expect.stringMatching(place)])
  expect(store()).toMatchObject({ currentSessionKey: sentTo[0], sending: true })
  expect(Object.keys(store().awaitedFrom)).toEqual(sentTo)
  expect(words()).toEqual(['下午呢？'])
})

test('the open talk of a scheduled task shows what a new run has found', async () => {
  answers.set('chat.history', () => talk('总结新闻 🌅', 'Monday'))
  store().switchSession(TASK)
  await settle()
  answers.set('chat.history', () => talk('总结新闻 🌅', 'Tuesday'))
  const run = { sessionKey: `${TASK}:run:2`, runId: 'r2', stream: 'lifecycle', data: { phase: 'end' } }
  tellGatewayListeners.agentNotification({ method: 'agent', params: run })
  await settle()
  expect(words()).toEqual(['总结新闻 🌅', 'Tuesday'])
})

test('what is said in the talk of a task that is just running is given back', async () => {
  answers.set('sessions.create', () => new Error('still active; try again in a moment'))
  store().switchSession(TASK)
  await say('下午呢？')
  expect(asked).not.toContain(`chat.send ${TASK}`)
  expect(store()).toMatchObject({
    error: 'still active; try again in a moment',
    sending: false,
    drafts: { [TASK]: { text: '下午呢？' } },
  })
})

test('the end of a stopped answer, told late or twice, doesn’t end the next one while another talk is open', async () => {
  answers.set('chat.send', ({ message }) => ({ runId: message }))
  await say('One')
  await store().abortRun()
  await say('Two')
  answers.set('chat.history', () => talk('One', 'Wait', 'Two'))
  for (const [runId, isAwaited] of [
    ['One', true],
    ['Two', false],
  ]) {
    store().switchSession('agent:main:b')
    const run = { sessionKey: 'agent:main:a', runId }
    tellGatewayListeners.chatMessage({ message: { ...run, state: 'aborted' } })
    tellGatewayListeners.agentNotification({ method: 'agent', params: { ...run, data: { phase: 'end' } } })
    store().switchSession('agent:main:a')
    await settle()
    expect(store().sending).toBe(isAwaited)
  }
})

test('an answer that is awaited hides neither a slow record nor the end of its gateway, whatever the clock says', async () => {
  await say('Long work')
  let answerLate: (answer: unknown) => void = () => undefined
  answers.set('chat.history', () => new Promise(resolve => (answerLate = resolve)))
  store().switchSession('agent:main:b')
  answerLate(talk('About b', 'Yes'))
  await settle()
  store().switchSession('agent:main:a')
  await settle()
  expect([store().sending, selectView(store())]).toEqual([true, 'waiting'])
  await vi.advanceTimersByTimeAsync(15_000)
  expect([store().sending, selectView(store())]).toEqual([true, 'missing'])
  answerLate(talk('About a', 'Yes', 'Long work'))
  await settle()
  expect([store().sending, selectView(store())]).toEqual([true, 'messages'])

  answers.set('chat.history', () => talk('About a', 'Yes', 'Long work'))
  store().newSession()
  vi.setSystemTime(Date.now() - 3_600_000)
  tellGatewayListeners.interrupted('The gateway has ended.')
  store().switchSession('agent:main:a')
  await settle()
  expect(store().sending).toBe(false)
})
