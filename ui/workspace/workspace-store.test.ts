import type { TemporaryReference, WorkspaceRunEvent } from '#contract/meeting-workspace'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { fakePage, takeToasts } from '../base/cloud/fake-page'
import { useAuthStore } from '../base/cloud/auth-store'
import { useDeviceStore } from '../base/cloud/device-store'
import { addSessionSteps } from '../base/cloud/session-steps'
import { noteGoneMeeting } from '../meetings/gone-meetings'
import { openThread } from './conversation'
import { taskMark, usePutAway } from './put-away'
import { afterReload } from './workspace-state'
import { useMeetingWorkspaceStore } from './workspace-store'

const ada = { email: 'ada@kelvane.test', name: 'Ada', userId: '1' }
const ben = { email: 'ben@kelvane.test', name: 'Ben', userId: '2' }

const workspace = () => useMeetingWorkspaceStore.getState()
/** The conversation as a reader sees it. */
const shown = () => workspace().messages.map(({ role, content }) => `${role}: ${content}`)
const later = <T>() => {
  let answer = (_value: T): void => undefined
  return Object.assign(
    new Promise<T>(resolve => {
      answer = resolve
    }),
    { answer: (value: T) => answer(value) },
  )
}

/** What the cloud's workspace service answers, by method and path; a number is the code of an error. */
type Routes = Record<string, (body: Record<string, unknown>) => unknown>
let routes: Routes
let requests: string[]
let streams: { run: string; send: (event: Partial<WorkspaceRunEvent>) => void; end: () => void }[]

const message = (id: string, role: string, content: string) => ({ id, role, content, createdAt: 1 })
const conversation = { id: 'c', deviceSn: 'KV-1', environment: 'prod' }

let page: ReturnType<typeof fakePage>
let isRecording = false
addSessionSteps({ isRecording: () => isRecording })

beforeEach(() => {
  page = fakePage()
  requests = []
  streams = []
  routes = {
    'GET /conversations/current': () => conversation,
    'GET /conversations/c': () => conversation,
    'GET /conversations/c/messages': () => ({ messages: [] }),
    'GET /tasks/r': () => ({ runId: 'r', conversationId: 'c', status: 'running' }),
  }
  page.cloud = async ({ url, method, body, bodyEncoding }) => {
    const path = `${method} ${new URL(url).pathname.split('/meeting-workspace')[1]}`
    requests.push(path)
    const data = await routes[path]?.(
      JSON.parse(bodyEncoding ? '{}' : body || '{}') as Record<string, unknown>,
    )
    if (data === undefined) return { failure: 'fetch failed' }
    return { body: typeof data === 'number' ? { code: data } : { code: 0, data } }
  }
  const upload = fetch
  vi.stubGlobal('fetch', (relay: string, init: RequestInit) => {
    const { url } = JSON.parse(init.body as string) as { url: string }
    if (!url.includes('/stream')) return upload(relay, init)
    const body = new ReadableStream<Uint8Array>({
      start(controller) {
        const write = (text: string) => controller.enqueue(new TextEncoder().encode(text))
        streams.push({
          run: /tasks\/(.*)\/stream/.exec(url)?.[1] ?? '',
          send: event => write(`data: ${JSON.stringify({ data: event })}\n\n`),
          end: () => controller.close(),
        })
        init.signal?.addEventListener('abort', () => controller.error(new Error('aborted')))
      },
    })
    return Promise.resolve(new Response(body, { headers: { 'X-Upstream-Ok': '1' } }))
  })
  // Ada begins anew, since somebody else has used the window.
  for (const user of [ben, ada]) useAuthStore.getState().login(user, `token-${user.userId}`)
  useDeviceStore.getState().setBoundList([{ deviceId: 'KV-1' }])
  takeToasts()
  usePutAway.setState({ ids: [] })
})

test('a question is answered word by word, and the cloud’s record then replaces what was shown', async () => {
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().sendMessage('  What is open? ')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  const event = { runId: 'r', eventType: 'assistant.delta', createdAt: 2 } as const
  streams[0]?.send({ ...event, eventId: '1', message: message('a', 'assistant', 'Two ') as never })
  streams[0]?.send({ ...event, eventId: '2', message: message('a', 'assistant', 'points') as never })
  await vi.waitFor(() => expect(shown()).toEqual(['user: What is open?', 'assistant: Two points']))
  const history = [message('q', 'user', 'What is open?'), message('a', 'assistant', 'Two points.')]
  routes['GET /conversations/c/messages'] = () => ({ messages: history })
  streams[0]?.send({ runId: 'r', eventId: '3', eventType: 'run.completed', createdAt: 3 })
  await vi.waitFor(() => expect(workspace().messages).toEqual(history))
  expect(workspace()).toMatchObject({ asking: false, activeTaskRunId: null, streamStatus: 'idle' })
})

test('an answer whose end was lost is completed as soon as the cloud can be asked', async () => {
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().sendMessage('What is open?')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  const half = message('a', 'assistant', 'Two ') as never
  streams[0]?.send({ runId: 'r', eventType: 'assistant.delta', createdAt: 2, eventId: '1', message: half })
  await vi.waitFor(() => expect(shown()).toContain('assistant: Two '))
  delete routes['GET /conversations/c/messages']
  routes['GET /tasks/r'] = () => ({ runId: 'r', conversationId: 'c', status: 'completed' })
  streams[0]?.end()
  await vi.waitFor(() => expect(workspace().activeTaskRunId).toBeNull())
  await vi.waitFor(() => expect(requests.filter(path => path.endsWith('/messages'))).toHaveLength(3))
  const history = [message('q', 'user', 'What is open?'), message('a', 'assistant', 'Two points.')]
  routes['GET /conversations/c/messages'] = () => ({ messages: history })
  await vi.waitFor(() => expect(workspace().messages).toEqual(history), 5000)
})

test('a run is followed by its newer name, though the cloud files it under another conversation', async () => {
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r', taskRunId: 'another run' })
  routes['GET /tasks/r'] = () => ({ conversationId: 'the cloud’s own', status: 'running' })
  await workspace().sendMessage('Question')
  await vi.waitFor(() => expect(streams.map(({ run }) => run)).toEqual(['r']))
})

test.each<[string, unknown, string | null]>([
  ['is forgotten if the cloud refuses to tell of it', 1001, null],
  ['is forgotten if the cloud has nothing to tell of it', null, null],
  ['is forgotten if the answer is empty', {}, null],
  ['is forgotten if it belongs to another conversation', { conversationId: 'd', status: 'running' }, null],
  ['stays while there is no network', undefined, 'r'],
  ['stays while the login has expired', 2001, 'r'],
])('a run from before a reload %s', async (_, answer, followed) => {
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().sendMessage('Question')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  useMeetingWorkspaceStore.setState(afterReload())
  routes['GET /tasks/r'] = () => answer
  isRecording = true
  await openThread()
  await vi.waitFor(() => expect(workspace().streamStatus).toBe(followed ? 'reconnecting' : 'idle'))
  isRecording = false
  expect(workspace().activeTaskRunId).toBe(followed)
  takeToasts()
})

test.each([
  [{ operation: 'task_confirm' }, 'tasks'],
  [{ operation: 'report_generate', parentMessageId: 'plan' }, 'report'],
  [{ operation: 'ask' }, 'ask'],
])('“Run again” repeats a run from before a reload of which the cloud tells only %o', async (run, part) => {
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  const outline = { ...message('o', 'report_outline', 'Outline'), parentMessageId: 'plan', taskId: 't' }
  const messages = [message('q', 'user', 'Question'), plan, outline]
  routes['GET /conversations/c/messages'] = () => ({ messages })
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().sendMessage('Question')
  useMeetingWorkspaceStore.setState(afterReload())
  routes['GET /tasks/r'] = () => ({ status: 'interrupted', ...run })
  await openThread()
  await vi.waitFor(() => expect(workspace().streamStatus).toBe('interrupted'))
  requests = []
  void workspace().retryActiveTask()
  await vi.waitFor(() => expect(requests[0]).toContain(`POST /conversations/c/${part}`))
})

test.each<[string, object, string | null]>([
  ['is that of the run’s task', { parentMessageId: '计划', tasks: [{ id: '周报' }] }, '周报'],
  ['is that of the run’s task, without a plan', { tasks: [{ id: '周报' }] }, '周报'],
  ['isn’t that of another task', { parentMessageId: '计划', tasks: [{ id: '月报' }] }, null],
  ['isn’t another one while it isn’t loaded', { parentMessageId: '更早的大纲' }, null],
])('after a reload the outline that “Run again” would repeat %s', async (_, run, repeated) => {
  const outlineOf = (taskId: string) => ({
    ...message(taskId, 'report_outline', `${taskId}大纲`),
    parentMessageId: '计划',
    taskId,
  })
  const plan = message('计划', 'task_understanding', '写两份报告')
  routes['GET /conversations/c/messages'] = () => ({ messages: [plan, outlineOf('周报'), outlineOf('日报')] })
  routes['POST /conversations/c/report/confirm'] = () => ({ runId: 'r' })
  await openThread()
  workspace().confirmReportOutline('周报', [])
  await vi.waitFor(() => expect(workspace().activeTaskRunId).toBe('r'))
  useMeetingWorkspaceStore.setState(afterReload())
  routes['GET /tasks/r'] = () => ({ status: 'interrupted', operation: 'report_generate', ...run })
  await openThread()
  await vi.waitFor(() => expect(workspace().streamStatus).toBe('interrupted'))
  expect(workspace().pendingGenerationId).toBe(repeated)
})

test('empty replies neither count as an answer nor empty the conversation', async () => {
  routes['POST /conversations/c/ask'] = () => null
  await workspace().sendMessage('Question')
  expect(workspace().messages.map(({ role }) => role)).toEqual(['user', 'error'])

  routes['GET /conversations/c/messages'] = () => null
  routes['GET /tasks/r'] = () => ({ runId: 'r', conversationId: 'c', status: 'completed' })
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().retryActiveTask()
  await vi.waitFor(() => expect(requests.at(-1)).toBe('GET /conversations/c/messages'))
  await vi.waitFor(() => expect(workspace().activeTaskRunId).toBeNull())
  expect(shown()).toEqual(['user: Question'])
})

test('a question that can’t be sent stays, and “retry” sends that very question', async () => {
  await workspace().sendMessage('First')
  await workspace().sendMessage('Second')
  const failed = 'error: Network or service failure. Your input was preserved. Please retry.'
  expect(shown()).toEqual(['user: First', failed, 'user: Second', failed])

  const asked: unknown[] = []
  routes['POST /conversations/c/ask'] = ({ question }) => {
    asked.push(question)
    return { messages: [message('a', 'assistant', 'Answer')] }
  }
  await openThread()
  expect(shown()).toEqual(['user: First', failed, 'user: Second', failed])
  await workspace().retryActiveTask(workspace().messages[1]?.id)
  expect(asked).toEqual(['First'])
  expect(shown()).toEqual(['user: Second', failed, 'user: First', 'assistant: Answer'])
  expect(takeToasts()).toEqual([])
})

test('a question that is stopped before its run exists is cancelled later, without harm to the next one', async () => {
  const first = later()
  routes['POST /conversations/c/ask'] = ({ question }) =>
    question === 'First' ? first : { messages: [message('a', 'assistant', 'Answer')] }
  routes['POST /tasks/r/cancel'] = () => ({})
  const sending = workspace().sendMessage('First')
  await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/ask'))
  workspace().stopGeneration()
  expect(shown()).toEqual(['user: First', 'system: Stop requested. Waiting for the task to be created…'])
  await workspace().sendMessage('Second')
  first.answer({ runId: 'r', messages: [message('b', 'assistant', 'Too late')] })
  await sending
  expect(requests).toContain('POST /tasks/r/cancel')
  expect(streams).toEqual([])
  expect(shown()).toEqual([
    'user: First',
    'system: The task was stopped',
    'user: Second',
    'assistant: Answer',
  ])
})

test('a question that is stopped is cancelled, though a new conversation has begun meanwhile', async () => {
  await openThread()
  const first = later()
  const cancelled = later()
  routes['POST /conversations/c/ask'] = () => first
  routes['POST /conversations'] = () => ({ ...conversation, id: 'new' })
  const sending = workspace().sendMessage('First')
  await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/ask'))
  workspace().stopGeneration()
  await workspace().newConversation()
  routes['POST /tasks/r/cancel'] = () => cancelled.answer(null) ?? null
  first.answer({ runId: 'r' })
  await cancelled
  await sending
  expect(workspace()).toMatchObject({ currentConversationId: 'new', messages: [], activeTaskRunId: null })
})

test('a stopped question isn’t asked in another conversation, where it would take the next one’s place', async () => {
  await openThread()
  const first = later()
  routes['POST /conversations/c/ask'] = ({ question }) =>
    question === 'First' ? first : { messages: [message('a', 'assistant', 'Answer')] }
  const sending = workspace().sendMessage('First')
  await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/ask'))
  workspace().stopGeneration()
  await workspace().sendMessage('Second')
  first.answer(9201)
  await sending
  expect(shown()).toEqual([
    'user: First',
    'system: The task was stopped',
    'user: Second',
    'assistant: Answer',
  ])
})

test.each([
  ['is followed', false, 'r'],
  ['isn’t when the user has asked something else meanwhile', true, 'other'],
])('a run that can’t be cancelled %s', async (_, asksAgain, followed) => {
  const first = later()
  routes['POST /conversations/c/ask'] = ({ question }) => (question === 'First' ? first : { runId: 'other' })
  const sending = workspace().sendMessage('First')
  await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/ask'))
  workspace().stopGeneration()
  first.answer({ runId: 'r' })
  await vi.waitFor(() => expect(requests).toContain('POST /tasks/r/cancel'))
  if (asksAgain) await workspace().sendMessage('Second')
  await sending
  expect(workspace().activeTaskRunId).toBe(followed)
  const refused = 'system: The task could not be stopped'
  expect(shown()[1]).toBe(refused)

  for (let times = 0; times < 2; times++) {
    workspace().stopGeneration()
    await vi.waitFor(() => expect(workspace().stopRequested).toBe(false), 5000)
  }
  expect(shown().slice(-2)).toEqual([`user: ${asksAgain ? 'Second' : 'First'}`, refused])
})

test('during a recording every button tells that the login has expired', async () => {
  const expired = 'Your login has expired. The recording goes on; you will be signed out when it ends.'
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  routes['GET /conversations/c/messages'] = () => ({ messages: [plan] })
  await openThread()
  routes['POST /conversations/c/ask'] = () => 2001
  routes['POST /conversations/c/tasks/confirm'] = () => 2001
  routes['POST /conversations'] = () => 2001
  isRecording = true
  await workspace().confirmTasks('plan')
  await workspace().sendMessage('Question')
  expect(takeToasts()).toEqual([expired])
  await workspace().newConversation()
  expect(takeToasts()).toEqual([expired])
  isRecording = false
  expect(shown()).toEqual([
    'task_understanding: Plan',
    `error: ${expired}`,
    'user: Question',
    `error: ${expired}`,
  ])
})

test('a plan that is started again after a stop is no longer said to be stopped', async () => {
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  const told = { ...message('told', 'system', 'Stopped'), parentMessageId: 'plan' }
  routes['GET /conversations/c/messages'] = () => ({ messages: [plan, told] })
  const answer = later()
  routes['POST /conversations/c/tasks/confirm'] = () => answer
  await openThread()
  const starting = workspace().confirmTasks('plan')
  expect(shown()).toEqual(['task_understanding: Plan'])
  workspace().stopGeneration()
  routes['POST /conversations/c/tasks/confirm'] = () => 5000
  const startingAgain = workspace().confirmTasks('plan')
  workspace().stopGeneration()
  await startingAgain
  expect(shown()).toEqual(['task_understanding: Plan', 'system: The task was stopped'])
  routes['POST /conversations/c/tasks/confirm'] = () => ({ messages: [] })
  await workspace().confirmTasks('plan')
  answer.answer(5000)
  await starting
  expect(shown()).toEqual(['task_understanding: Plan'])

  // The same after a stop of its run, even if the conversation hasn't been loaded again.
  routes['POST /conversations/c/tasks/confirm'] = () => ({ runId: 'r' })
  routes['POST /tasks/r/cancel'] = () => ({})
  delete routes['GET /conversations/c/messages']
  await workspace().confirmTasks('plan')
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  workspace().stopGeneration()
  streams[0]?.send({ runId: 'r', eventId: '1', eventType: 'run.cancelled', createdAt: 2 })
  await vi.waitFor(() =>
    expect(shown()).toEqual(['task_understanding: Plan', 'system: The task was stopped']),
  )
  void workspace().confirmTasks('plan')
  expect(shown()).toEqual(['task_understanding: Plan'])
})

test('an outline that the cloud calls like an answer is confirmed under that name, and holds its report', async () => {
  const report = { ...message('r', 'report_result', 'Report'), parentMessageId: 'a' }
  const messages = [message('a', 'assistant', 'Answer'), message('a', 'report_outline', 'Outline')]
  routes['GET /conversations/c/messages'] = () => ({ messages })
  routes['POST /conversations/c/report/confirm'] = ({ messageId }) => {
    if (messageId !== 'a') return 404
    messages.push(report)
    return { messages: [report] }
  }
  await openThread()
  const outline = workspace().messages[1]?.id ?? ''
  workspace().confirmReportOutline(outline, [])
  await vi.waitFor(() => expect(shown()).toContain('report_result: Report'))
  await openThread()
  expect(workspace().messages.at(-1)).toMatchObject({ role: 'report_result', parentMessageId: outline })

  // The run that writes it is found again after a reload of the window.
  routes['POST /conversations/c/report/confirm'] = () => ({ runId: 'r' })
  routes['GET /tasks/r'] = () => ({ status: 'running', parentMessageId: 'a' })
  workspace().confirmReportOutline(outline, [])
  await vi.waitFor(() => expect(workspace().activeTaskRunId).toBe('r'))
  useMeetingWorkspaceStore.setState(afterReload())
  await openThread()
  await vi.waitFor(() => expect(workspace().pendingGenerationId).toBe(outline))
})

const sections = (...titles: string[]) => titles.map(title => ({ id: title, title, enabled: true }))

describe('an outline', () => {
  const outline = { ...message('o', 'report_outline', 'Outline'), outline: sections('Progress', 'Risks') }
  const error = { ...message('e', 'error', 'Failed'), parentMessageId: 'o' }
  const shownOutline = () => workspace().messages.find(({ id }) => id === 'o')
  /** Orders a report, whose outline the cloud then calls `confirmed`. */
  async function confirm(confirmed: object): Promise<void> {
    const messages = [{ ...outline, ...confirmed }]
    routes['POST /conversations/c/report/confirm'] = () => ({ messages: [] })
    routes['GET /conversations/c/messages'] = () => ({ messages })
    workspace().confirmReportOutline('o', shownOutline()?.outline ?? [])
    await vi.waitFor(() => expect(workspace().composerSubmitting).toBe(false))
    await openThread()
  }
  beforeEach(async () => {
    routes['GET /conversations/c/messages'] = () => ({ messages: [outline, error] })
    await openThread()
  })

  test('is neither confirmed nor given another template while its new one is on the way', async () => {
    const answer = later()
    routes['POST /conversations/c/apply-template'] = () => answer
    workspace().applyTemplate('o', 'report', 'project-daily')
    workspace().applyTemplate('o', 'report', 'risk-review')
    await openThread()
    workspace().confirmReportOutline('o', outline.outline)
    await workspace().retryActiveTask('e')
    expect(requests.filter(path => path.startsWith('POST'))).toEqual(['POST /conversations/c/apply-template'])
    const changed = { ...outline, templateCode: 'project-daily', outline: sections('Today') }
    const history = later()
    const loading = later()
    routes['GET /conversations/c/messages'] = () => {
      loading.answer(null)
      return history
    }
    const opening = openThread()
    await loading
    routes['GET /conversations/c/messages'] = () => ({ messages: [changed, error] })
    answer.answer({ messages: [changed] })
    await vi.waitFor(() => expect(shownOutline()).toEqual(changed))
    history.answer({ messages: [outline, error] })
    await opening
    expect(shownOutline()).toEqual(changed)
    workspace().confirmReportOutline('o', changed.outline)
    await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/report/confirm'))
  })

  test('doesn’t hold up another kit’s conversation when its new template comes', async () => {
    const answer = later()
    const current = later()
    routes['POST /conversations/c/apply-template'] = () => answer
    workspace().applyTemplate('o', 'report', 'project-daily')
    routes['GET /conversations/current'] = () => current
    routes['GET /conversations/d/messages'] = () => ({ messages: [message('q', 'user', 'Other kit')] })
    useDeviceStore.getState().setBoundList([{ deviceId: 'KV-2' }])
    requests = []
    void openThread()
    await vi.waitFor(() => expect(requests).toContain('GET /conversations/current'))
    answer.answer({ messages: [outline] })
    await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
    current.answer({ ...conversation, id: 'd', deviceSn: 'KV-2' })
    await vi.waitFor(() => expect(shown()).toEqual(['user: Other kit']))
  })

  test('that the user has changed has the heading that the cloud gives it later', async () => {
    workspace().updateOutline('o', sections('Mine'))
    routes['POST /conversations/c/report/confirm'] = ({ outline: confirmed }) => ({
      messages: [{ id: 'o', content: 'Confirmed', outline: confirmed }],
    })
    workspace().confirmReportOutline('o', sections('Mine'))
    await vi.waitFor(() => expect(shownOutline()).toMatchObject({ content: 'Confirmed' }))
  })

  test('tells of its built-in template until the cloud has taken it and says something else', async () => {
    for (const code of ['project-daily', 'risk-review']) {
      workspace().applyTemplate('o', 'report', code)
      await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
      await openThread()
      const { templateName, content } = shownOutline() ?? {}
      expect(content).toContain(`“${templateName}”`)
    }
    await confirm({ content: 'Confirmed' })
    expect(shownOutline()).toMatchObject({ templateCode: 'risk-review', content: 'Confirmed' })
  })

  test('stays as its new template has made it while the history tells of the one before', async () => {
    const changed = {
      content: 'Daily',
      templateCode: 'project-daily',
      outline: sections('Today'),
      draftId: '2',
    }
    const answers = [{ messages: [changed] }, 5000]
    routes['POST /conversations/c/apply-template'] = () => answers.shift()
    const choose = async (code: string) => {
      workspace().applyTemplate('o', 'report', code)
      await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
      await openThread()
    }
    await choose('project-daily')
    expect(shownOutline()).toEqual({ ...outline, ...changed })
    workspace().updateOutline('o', sections('Mine'))
    useMeetingWorkspaceStore.setState(afterReload())
    await openThread()
    expect(shownOutline()).toEqual({ ...outline, ...changed, outline: sections('Mine') })

    await choose('risk-review')
    expect(shownOutline()).toMatchObject({ templateCode: 'risk-review', draftId: '2' })
    expect(shownOutline()?.content).toContain('“Risk review”')
    await confirm({ templateCode: 'risk-review', content: 'Confirmed', draftId: '3' })
    expect(shownOutline()).toMatchObject({ content: 'Confirmed', draftId: '3' })
  })

  test('after a “Stop” stays as it was changed, though the cloud has taken the order from before', async () => {
    const answer = later()
    routes['POST /conversations/c/report/confirm'] = () => answer
    workspace().updateOutline('o', sections('本周进展'))
    workspace().confirmReportOutline('o', sections('本周进展'))
    await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/report/confirm'))
    workspace().stopGeneration()
    const changed = { templateCode: 'risk-review', draftId: '2', outline: sections('风险') }
    routes['POST /conversations/c/apply-template'] = () => ({ messages: [changed] })
    workspace().applyTemplate('o', 'report', 'risk-review')
    await vi.waitFor(() => expect(shownOutline()).toMatchObject(changed))
    answer.answer({ messages: [] })
    await vi.waitFor(() => expect(shown()).toContain('system: The task was stopped'))
    routes['GET /conversations/c/messages'] = () => ({ messages: [{ ...outline, draftId: '1' }] })
    await openThread()
    expect(shownOutline()).toMatchObject(changed)
  })

  test('that the user has changed isn’t drawn anew when the conversation is loaded again', async () => {
    workspace().updateOutline('o', sections('Mine'))
    const before = shownOutline()
    await openThread()
    expect(shownOutline()).toBe(before)
  })
})

test.each<[string, object, string]>([
  ['tells only of the former', {}, '3'],
  ['tells of the one between', { templateCode: '风险', targetPageCount: 8, draftId: '2' }, '3'],
  ['has the new sections, but the former pages', { outline: sections('封面', '风险') }, '3'],
  ['has given it a new draft', { targetPageCount: 6, draftId: '4' }, '4'],
])(
  'slides are ordered as their last template is, and so again when the cloud %s',
  async (_, noted, draftId) => {
    const slides = (templateCode: string, targetPageCount: number, draft: string) => ({
      templateCode,
      targetPageCount,
      draftId: draft,
      outline: sections('封面', `第${draft}版`),
    })
    let record = { ...message('o', 'ppt_outline', '大纲'), ...slides('进展', 3, '1') }
    const last = slides('进展', 6, '3')
    const made = [slides('风险', 8, '2'), last]
    const orders: unknown[] = []
    routes['GET /conversations/c/messages'] = () => ({ messages: [record] })
    routes['POST /conversations/c/apply-template'] = () => ({ messages: [made.shift()] })
    routes['POST /conversations/c/ppt/confirm'] = order => {
      orders.push(order)
      record = { ...record, ...noted }
      return { messages: [message(`${orders.length}`, 'error', '生成失败')] }
    }
    await openThread()
    for (const code of ['风险', '进展']) {
      workspace().applyTemplate('o', 'ppt', code)
      await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
    }
    for (const times of [1, 2]) {
      useMeetingWorkspaceStore.setState(afterReload())
      await openThread()
      workspace().confirmPptOutline('o', workspace().messages[0]?.outline ?? [])
      await vi.waitFor(() => expect(orders).toHaveLength(times))
      await vi.waitFor(() => expect(workspace().composerSubmitting).toBe(false))
    }
    expect(orders).toMatchObject([last, { ...last, draftId }])
  },
)

test.each<[string, string[], object]>([
  ['a change by hand and a template', ['by hand', 'order', '进展'], { draftId: '3', targetPageCount: 6 }],
  ['a template and a change by hand', ['风险', 'order', 'by hand'], { draftId: '4', targetPageCount: 9 }],
  ['two templates', ['风险', 'order', '进展'], { draftId: '3', targetPageCount: 6 }],
])(
  'slides stay as they were shown after an order between %s, whatever the history goes on with',
  async (_, steps, expected) => {
    const first = {
      ...message('o', 'ppt_outline', '大纲'),
      draftId: '1',
      targetPageCount: 3,
      outline: sections('封面'),
    }
    const templates = new Map<unknown, object>([
      ['风险', { draftId: '2', targetPageCount: 8, outline: sections('风险') }],
      ['进展', { draftId: '3', targetPageCount: 6, outline: sections('进展') }],
    ])
    let record: object = first
    routes['GET /conversations/c/messages'] = () => ({ messages: [record] })
    routes['POST /conversations/c/apply-template'] = ({ templateCode }) => ({
      messages: [{ templateCode, ...templates.get(templateCode) }],
    })
    routes['POST /conversations/c/ppt/confirm'] = () => ({
      messages: [{ ...workspace().messages[0], draftId: '4', targetPageCount: 9 }],
    })
    await openThread()
    const shownSlides = () => workspace().messages[0]
    const order = async () => {
      workspace().confirmPptOutline('o', shownSlides()?.outline ?? [])
      await vi.waitFor(() => expect(workspace().composerSubmitting).toBe(false))
    }
    for (const step of steps) {
      if (step === 'order') await order()
      else if (step === 'by hand') workspace().updateOutline('o', sections('封面', '我的'))
      else workspace().applyTemplate('o', 'ppt', step)
      await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
    }
    const outline = shownSlides()?.outline
    await order()
    for (record of [first, ...steps.flatMap(step => ({ ...first, ...templates.get(step) }))]) {
      useMeetingWorkspaceStore.setState(afterReload())
      await openThread()
      expect(shownSlides()).toMatchObject({ ...expected, outline })
    }
  },
)

test.each<[string, object?]>([
  ['the order fails', { messages: [message('e', 'error', '生成失败')] }],
  ['the reply to the order is lost'],
])(
  'slides go on with the draft that the cloud made when they were ordered, though %s and the user changes them',
  async (_, reply) => {
    let record = {
      ...message('o', 'ppt_outline', '大纲'),
      targetPageCount: 3,
      draftId: '1',
      outline: sections('封面'),
    }
    const drafts: unknown[] = []
    routes['GET /conversations/c/messages'] = () => ({ messages: [record] })
    routes['POST /conversations/c/apply-template'] = () => ({
      messages: [{ draftId: '2', outline: sections('风险') }],
    })
    routes['POST /conversations/c/ppt/confirm'] = ({ draftId }) => {
      drafts.push(draftId)
      record = { ...record, draftId: '3' }
      return reply
    }
    await openThread()
    workspace().applyTemplate('o', 'ppt', '风险')
    await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
    for (const title of ['风险一览', '主要风险']) {
      workspace().confirmPptOutline('o', workspace().messages[0]?.outline ?? [])
      await vi.waitFor(() => expect(workspace().composerSubmitting).toBe(false))
      workspace().updateOutline('o', sections(title))
      await openThread()
      expect(workspace().messages[0]).toMatchObject({ draftId: '3', outline: sections(title) })
    }
    expect(drafts).toEqual(['2', '3'])
  },
)

test('slides get as many pages as their template has though the cloud doesn’t apply it', async () => {
  const outline = {
    ...message('o', 'ppt_outline', '3 页幻灯片大纲'),
    outline: sections('封面'),
    targetPageCount: 3,
  }
  const pages: unknown[] = []
  routes['GET /conversations/c/messages'] = () => ({ messages: [outline] })
  routes['POST /conversations/c/ppt/confirm'] = ({ targetPageCount }) => {
    pages.push(targetPageCount)
    return { messages: [] }
  }
  await openThread()
  workspace().applyTemplate('o', 'ppt', 'risk-deepdive-8')
  await vi.waitFor(() => expect(workspace().awaitedTemplates).toEqual([]))
  workspace().confirmPptOutline('o', workspace().messages[0]?.outline ?? [])
  await vi.waitFor(() => expect(pages).toEqual([8]))
})

test('questions can be asked even if the page’s storage is full', async () => {
  routes['POST /conversations/c/ask'] = () => ({ messages: [message('a', 'assistant', 'Answer')] })
  const full = vi.spyOn(sessionStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('Full', 'QuotaExceededError')
  })
  await workspace().sendMessage('Question')
  full.mockRestore()
  expect(shown()).toEqual(['user: Question', 'assistant: Answer'])
})

test('while an answer is awaited, nothing else is asked and no message removed', async () => {
  const begun = message('a', 'assistant', 'Two ')
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r', messages: [begun] })
  await workspace().sendMessage('First')
  await workspace().regenerate('a')
  await workspace().sendMessage('Second')
  expect(shown()).toEqual(['user: First', 'assistant: Two '])
})

test('if the conversation belongs to another kit, the question is asked in the selected kit’s', async () => {
  routes['GET /conversations/c/messages'] = () => ({ messages: [message('old', 'user', 'Old')] })
  await openThread()
  await workspace().sendMessage('Not sent')
  const other = { ...conversation, id: 'd' }
  routes = {
    'POST /conversations/c/ask': () => 9201,
    'GET /conversations/current': () => other,
    'GET /conversations/d/messages': () => ({ messages: [message('new', 'user', 'New')] }),
    'POST /conversations/d/ask': () => ({ messages: [message('a', 'assistant', 'Answer')] }),
  }
  await workspace().sendMessage('Question')
  expect(shown()).toEqual([
    'user: New',
    'user: Not sent',
    expect.stringContaining('error:'),
    'user: Question',
    'assistant: Answer',
  ])
})

test('meetings that went with a question aren’t picked any more, but those picked meanwhile are', async () => {
  const answer = later()
  routes['POST /conversations/c/ask'] = () => answer
  workspace().setTemporaryReference({ meetingIds: ['1', '2'], meetingNames: ['One', 'Two'] })
  const sending = workspace().sendMessage('Question')
  workspace().setTemporaryReference({ meetingIds: ['1', '2', '3'], meetingNames: ['One', 'Two', 'Three'] })
  answer.answer({ messages: [] })
  await sending
  expect(workspace().temporaryReference).toMatchObject({ meetingIds: ['3'], meetingNames: ['Three'] })
})

test('a meeting that is deleted goes with no further question, not even with one that has failed', async () => {
  const asked: unknown[] = []
  const pick = (...names: string[]) =>
    workspace().setTemporaryReference({ meetingIds: names, meetingNames: names })
  pick('周会', '评审')
  await workspace().sendMessage('决定了什么？')
  pick('周会', '客户')
  noteGoneMeeting('周会')
  expect(workspace().temporaryReference.meetingNames).toEqual(['客户'])
  pick()
  routes['POST /conversations/c/ask'] = ({ referenceGroups }) => {
    asked.push(referenceGroups)
    return { messages: [] }
  }
  expect(afterReload().temporaryReference.meetingIds).toEqual(['评审'])
  await workspace().retryActiveTask(workspace().messages.at(-1)?.id)
  expect(asked).toMatchObject([[{ meetingIds: ['评审'] }]])
})

test('only the question before which meetings were offered tells so, even if none were ticked', async () => {
  const modes: unknown[] = []
  routes['POST /conversations/c/ask'] = ({ temporaryReference }) => {
    modes.push((temporaryReference as TemporaryReference).mode)
    return { messages: [] }
  }
  workspace().setTemporaryReference({ mode: 'meetings' })
  await workspace().sendMessage('Question')
  await workspace().sendMessage('Another')
  expect(modes).toEqual(['meetings', 'none'])
})

test('a new conversation gets the question that failed and what is picked for it, but no files', async () => {
  const pick = (...names: string[]) =>
    workspace().setTemporaryReference({ meetingIds: names, meetingNames: names })
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  const created = later()
  routes['POST /conversations'] = () => created
  await openThread()
  await workspace().attachFiles([new File(['words'], 'a.txt')])
  pick('failed')
  await workspace().sendMessage('Question')
  pick('failed', 'before')
  const beginning = workspace().newConversation()
  pick('failed', 'before', 'meanwhile')
  created.answer({ ...conversation, id: 'new' })
  await beginning
  const { draft, temporaryReference } = workspace()
  expect(draft).toBe('Question')
  expect(temporaryReference).toMatchObject({ meetingIds: ['failed', 'meanwhile'], attachmentIds: [] })
})

test('if no new conversation can be made, the old one stays as it was', async () => {
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().sendMessage('Question')
  await vi.waitFor(() => expect(workspace().streamStatus).toBe('connected'))
  await workspace().newConversation()
  expect(takeToasts()).toEqual(['Network error. Check your internet connection.'])
  expect(workspace()).toMatchObject({ activeTaskRunId: 'r', streamStatus: 'connected' })
  expect(shown()).toEqual(['user: Question'])
})

test('another conversation is shown once it is loaded, and disappears when it is deleted', async () => {
  routes['POST /conversations/c/ask'] = () => ({ runId: 'r' })
  await workspace().sendMessage('Question')
  await workspace().loadConversation('d')
  expect(takeToasts()).toHaveLength(1)
  expect(shown()).toEqual(['user: Question'])

  routes['GET /conversations/d'] = () => ({ ...conversation, id: 'd' })
  routes['GET /conversations/d/messages'] = () => ({ messages: [message('1', 'user', 'Old')] })
  await workspace().loadConversation('d')
  expect(shown()).toEqual(['user: Old'])
  expect(workspace()).toMatchObject({ currentConversationId: 'd', activeTaskRunId: null, asking: false })

  routes['DELETE /conversations/d'] = () => null
  routes['GET /conversations'] = () => [conversation]
  await workspace().removeConversation('d')
  expect(workspace()).toMatchObject({
    currentConversationId: null,
    messages: [],
    conversations: [conversation],
  })
})

test('a card that was put away doesn’t return with the history', async () => {
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  routes['GET /conversations/c/messages'] = () => ({ messages: [message('q', 'user', 'Question'), plan] })
  await openThread()
  workspace().cancelTaskCard('plan')
  await openThread()
  expect(shown()).toEqual(['user: Question'])
})

test('an outline that was put away doesn’t take the answer with it whose id it shares', async () => {
  const answer = message('a', 'assistant', 'Answer')
  const outline = message('a', 'report_outline', 'Outline')
  const error = { ...message('e', 'error', 'Failed'), parentMessageId: 'a' }
  const show = (...messages: unknown[]) => {
    routes['GET /conversations/c/messages'] = () => ({ messages, hasMore: true, nextCursor: 'older' })
  }
  show(outline, error)
  await openThread()
  workspace().cancelTaskCard('a')
  show(answer)
  await workspace().loadOlderMessages()
  expect(shown()).toEqual(['assistant: Answer'])
  show(answer, outline, error)
  useMeetingWorkspaceStore.setState(afterReload())
  await openThread()
  expect(shown()).toEqual(['assistant: Answer'])
})

test('a report whose outline was put away is cancelled, and stays so after a restart and a new sign-in', async () => {
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  const outline = { ...message('o', 'report_outline', 'Outline'), parentMessageId: 'plan', taskId: 't' }
  const failedFirst = { ...message('f', 'error', 'Failed'), parentMessageId: 'plan', taskId: 't' }
  const error = { ...message('e', 'error', 'Failed'), parentMessageId: 'o' }
  routes['GET /conversations/c/messages'] = () => ({ messages: [plan, failedFirst, outline, error] })
  await openThread()
  workspace().confirmReportOutline('o', [])
  await vi.waitFor(() => expect(shown()).toContain('error: The report could not be generated. Please retry.'))
  workspace().cancelTaskCard('o')
  expect(shown()).toEqual(['task_understanding: Plan'])
  const kept = localStorage.getItem('ternwick-put-away') ?? ''
  usePutAway.setState({ ids: [] })
  localStorage.setItem('ternwick-put-away', kept)
  await usePutAway.persist.rehydrate()
  useAuthStore.getState().login(ada, 'token-ada')
  await openThread()
  expect(shown()).toEqual(['task_understanding: Plan'])
  expect(usePutAway.getState().ids).toContain(taskMark('plan', 't'))
})

test('tasks that can’t be tried again fail only if they have brought nothing, and aren’t cancelled', async () => {
  const tasks = ['done', 'cancelled', 'failed'].map(id => ({ id }))
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks }
  const outlineOf = (taskId: string) => ({
    ...message(taskId, 'report_outline', taskId),
    parentMessageId: 'plan',
    taskId,
  })
  const messages = [plan, outlineOf('done'), outlineOf('cancelled')]
  routes['GET /conversations/c/messages'] = () => ({ messages })
  await openThread()
  workspace().cancelTaskCard('cancelled')
  await workspace().confirmTasks('plan')
  const failedTasks = () =>
    workspace()
      .messages.filter(({ role }) => role === 'error')
      .map(({ taskId }) => taskId)
  expect(failedTasks()).toEqual(['failed'])
  messages.push(outlineOf('failed'))
  await openThread()
  await workspace().confirmTasks('plan')
  expect(failedTasks()).toEqual([undefined])
})

test('a failed task can be tried again after its first “Retry” was stopped', async () => {
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  const failed = { ...message('f', 'error', 'Failed'), parentMessageId: 'plan', taskId: 't' }
  routes['GET /conversations/c/messages'] = () => ({ messages: [plan, failed] })
  const answer = later()
  routes['POST /conversations/c/tasks/confirm'] = () => answer
  await openThread()
  const retrying = workspace().retryActiveTask('f')
  expect(shown()).toEqual(['task_understanding: Plan'])
  workspace().stopGeneration()
  answer.answer({ messages: [] })
  await retrying
  expect(shown()).toEqual(['task_understanding: Plan', 'error: Failed', 'system: The task was stopped'])
})

test('a stopped “Retry” leaves each error where it stood, above or below what its task has brought', async () => {
  const place = (taskId: string) => ({ parentMessageId: 'plan', taskId })
  const messages = [
    { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 'report' }, { id: 'slides' }] },
    { ...message('1', 'error', 'The first try'), ...place('report') },
    { ...message('2', 'report_outline', 'Report'), ...place('report') },
    { ...message('3', 'error', 'No slides'), ...place('slides') },
    message('q', 'user', 'Next question'),
  ]
  routes['GET /conversations/c/messages'] = () => ({ messages })
  routes['POST /conversations/c/tasks/confirm'] = () => later()
  await openThread()
  void workspace().retryActiveTask('3')
  expect(workspace().messages).toHaveLength(3)
  workspace().stopGeneration()
  expect(workspace().messages.slice(0, 5)).toEqual(messages)
})

test('an error whose outline isn’t named in the conversation still leads back to it', async () => {
  const outline = { ...message('o', 'report_outline', 'Outline'), outline: [] }
  const error = message('e', 'error', 'Failed')
  routes['GET /conversations/c/messages'] = () => ({ messages: [message('q', 'user', 'Question'), outline] })
  await openThread()
  routes['POST /conversations/c/report/confirm'] = () => ({ messages: [error] })
  workspace().confirmReportOutline('o', [])
  await vi.waitFor(() => expect(shown()).toContain('error: Failed'))
  routes['POST /conversations/c/ask'] = () => ({ messages: [message('a', 'assistant', 'Answer')] })
  await workspace().sendMessage('Next question')
  const next = message('next', 'user', 'Next question')
  routes['GET /conversations/c/messages'] = () => ({ messages: [outline, error, next] })
  await openThread()
  requests = []
  await workspace().retryActiveTask('e')
  expect(requests).toEqual(['POST /conversations/c/report/confirm'])
})

test('an earlier error that comes again with a reply stays with its question', async () => {
  const plan = { ...message('plan', 'task_understanding', 'Plan'), tasks: [{ id: 't' }] }
  const earlier = [message('q', 'user', 'Question'), message('e', 'error', 'Failed')]
  const failed = { ...message('f', 'error', 'Failed'), taskId: 't' }
  routes['GET /conversations/c/messages'] = () => ({ messages: [plan, ...earlier] })
  routes['POST /conversations/c/tasks/confirm'] = () => ({ messages: [...earlier, failed] })
  await openThread()
  await workspace().confirmTasks('plan')
  const [error, taskError] = workspace().messages.slice(-2)
  expect(error?.parentMessageId).toBeUndefined()
  expect(taskError).toMatchObject({ parentMessageId: 'plan', taskId: 't' })
})

test('a failure to load older messages is remembered until they are loaded', async () => {
  routes['GET /conversations/c/messages'] = () => ({
    messages: [message('2', 'user', 'Two')],
    hasMore: true,
    nextCursor: 'older',
  })
  await openThread()
  delete routes['GET /conversations/c/messages']
  expect(await workspace().loadOlderMessages()).toBe(0)
  expect(workspace()).toMatchObject({ olderMessagesFailed: true, hasMoreMessages: true })
  routes['GET /conversations/c/messages'] = () => ({
    messages: [message('1', 'user', 'One'), message('2', 'user', 'Two')],
  })
  expect(await workspace().loadOlderMessages()).toBe(1)
  expect(shown()).toEqual(['user: One', 'user: Two'])
  expect(workspace()).toMatchObject({ olderMessagesFailed: false, hasMoreMessages: false })
})

test('older messages can be loaded though a question that couldn’t be sent stands before the newest ones', async () => {
  await workspace().sendMessage('Not sent')
  const answer = message('a', 'assistant', 'Answer')
  routes['POST /conversations/c/ask'] = () => ({ messages: [answer] })
  await workspace().sendMessage('Sent')
  const newest = { messages: [message('q', 'user', 'Sent'), answer], hasMore: true, nextCursor: 'older' }
  routes['GET /conversations/c/messages'] = () => newest
  await openThread()
  routes['GET /conversations/c/messages'] = () => ({ messages: [message('o', 'user', 'Old')] })
  await workspace().loadOlderMessages()
  expect(shown()).toEqual([
    'user: Old',
    'user: Not sent',
    expect.stringContaining('error:'),
    'user: Sent',
    'assistant: Answer',
  ])
})

test.each([1, 2])(
  'an answer, the outline that is called like it and the report stay apart and in order when %i come later',
  async later => {
    const messages = [
      message('a', 'assistant', 'Answer'),
      message('a', 'report_outline', 'Outline'),
      { ...message('r', 'report_result', 'Report'), parentMessageId: 'a' },
    ]
    const newest = { messages: messages.slice(later), hasMore: true, nextCursor: 'older' }
    routes['GET /conversations/c/messages'] = () => newest
    await openThread()
    routes['GET /conversations/c/messages'] = () => ({ messages: messages.slice(0, later) })
    await workspace().loadOlderMessages()
    routes['GET /conversations/c/messages'] = () => newest
    for (const look of [() => undefined, openThread]) {
      await look()
      expect(shown()).toEqual(['assistant: Answer', 'report_outline: Outline', 'report_result: Report'])
      expect(workspace().messages[2]?.parentMessageId).toBe(workspace().messages[1]?.id)
    }
  },
)

describe('the conversation is opened', () => {
  beforeEach(() => useDeviceStore.setState(useDeviceStore.getInitialState()))

  test('once the kit is known', async () => {
    await openThread()
    expect(workspace()).toMatchObject({ historyLoading: true, historyError: null })
    useDeviceStore.getState().setBoundList([])
    await openThread()
    expect(workspace()).toMatchObject({
      historyLoading: false,
      historyError: 'Bind and select a device before using the AI Hub',
    })
    expect(requests).toEqual([])
    useDeviceStore.getState().setBoundList([{ deviceId: 'KV-1' }])
    await Promise.all([openThread(), openThread()])
    expect(workspace()).toMatchObject({
      historyLoading: false,
      historyError: null,
      currentConversationId: 'c',
    })
    expect(requests.filter(path => path === 'GET /conversations/current')).toHaveLength(1)
  })
})

test.each<[string, unknown]>([
  ['no conversation', null],
  ['none of its fields', {}],
  ['no id', { ...conversation, id: undefined }],
  ['no kit', { ...conversation, deviceSn: undefined }],
  ['no environment', { ...conversation, environment: undefined }],
  ['its environment in capitals', { ...conversation, environment: 'PROD' }],
  ['another kit’s conversation', { ...conversation, id: 'another kit’s', deviceSn: 'KV-2' }],
  ['the code of another kit’s conversation', 9201],
])('one answer with %s costs the user no conversation', async (_, odd) => {
  let current: unknown = conversation
  routes = {
    ...routes,
    'GET /conversations/current': () => odd,
    'GET /conversations': () => [
      { ...conversation, id: 'another kit’s', deviceSn: 'KV-2', updatedAt: 3 },
      { ...conversation, id: 'older', updatedAt: 1 },
      { ...conversation, environment: 'Prod', updatedAt: 2 },
    ],
    'POST /conversations': () => (current = { ...conversation, id: 'empty' }),
    'GET /conversations/empty/messages': () => ({ messages: [] }),
    'GET /conversations/c/messages': () => ({ messages: [message('q', 'user', 'Question')] }),
  }
  await openThread()
  expect(shown()).toEqual(['user: Question'])

  routes['GET /conversations/current'] = () => current
  useAuthStore.getState().login(ada, 'token-ada')
  await openThread()
  expect(shown()).toEqual(['user: Question'])
})

test.each<[string, unknown, string | null]>([
  ['begun if the cloud lists none', [], 'new'],
  ['begun if the cloud has no list', 9201, 'new'],
  ['not begun while the list can’t be read', 5000, null],
])('a kit’s first conversation is %s', async (_, list, opened) => {
  Object.assign(routes, {
    'GET /conversations/current': () => ({ ...conversation, deviceSn: 'KV-2' }),
    'GET /conversations': () => list,
    'POST /conversations': () => ({ ...conversation, id: 'new' }),
    'GET /conversations/new/messages': () => ({ messages: [] }),
  })
  await openThread()
  expect(workspace().currentConversationId).toBe(opened)
  expect(requests.includes('POST /conversations')).toBe(opened !== null)
})

test.each([
  ['the one before it', ['older'], 'older'],
  ['a new one', [], 'new'],
])('a conversation that the cloud lists but no longer opens gives way to %s', async (_, others, opened) => {
  const listed = ['gone', ...others].map((id, place) => ({ ...conversation, id, updatedAt: -place }))
  Object.assign(routes, {
    'GET /conversations/current': () => 9201,
    'GET /conversations': () => listed,
    'GET /conversations/gone': () => 9201,
    'GET /conversations/older': () => listed[1],
    'POST /conversations': () => ({ ...conversation, id: 'new' }),
    [`GET /conversations/${opened}/messages`]: () => ({ messages: [] }),
  })
  await openThread()
  expect(workspace().currentConversationId).toBe(opened)
})

test('the conversation stays in sight while it is opened again, even if that fails', async () => {
  await openThread()
  const open = { historyLoading: false, historyError: null }
  const again = openThread()
  expect(workspace()).toMatchObject(open)
  await again
  delete routes['GET /conversations/c']
  await openThread()
  expect(workspace()).toMatchObject(open)
})

test('no question is sent while its files are being uploaded', async () => {
  const upload = later()
  routes['POST /conversations/c/files'] = () => upload
  routes['POST /conversations/c/ask'] = () => ({ messages: [] })
  await openThread()
  const attaching = workspace().attachFiles([new File(['words'], 'a.txt')])
  await workspace().sendMessage('Too early')
  expect(shown()).toEqual([])
  upload.answer({ uploadId: 'u' })
  await attaching
  await workspace().sendMessage('With its file')
  expect(workspace().messages[0]?.temporaryReference?.attachmentIds).toEqual(['u'])
})

test('a file outlives a reload, can be deleted then, and goes to another conversation if this one is gone', async () => {
  const attach = (name: string) => workspace().attachFiles([new File(['words'], name)])
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  routes['DELETE /conversations/c/files/u'] = () => null
  await openThread()
  await attach('a.txt')
  useMeetingWorkspaceStore.setState(afterReload())
  await openThread()
  expect(workspace().temporaryReference.fileNames).toEqual(['a.txt'])
  await workspace().detachFile('u')
  expect(requests).toContain('DELETE /conversations/c/files/u')

  await attach('b.txt')
  routes['POST /conversations/c/files'] = () => 9201
  routes['GET /conversations/current'] = () => ({ ...conversation, id: 'd' })
  routes['GET /conversations/d/messages'] = () => ({ messages: [] })
  routes['POST /conversations/d/files'] = () => ({ uploadId: 'v' })
  await attach('c.txt')
  expect(workspace()).toMatchObject({
    currentConversationId: 'd',
    temporaryReference: { fileNames: ['c.txt'] },
  })
})

test('a file whose X is clicked twice is deleted once', async () => {
  const deletions = [null, 1001]
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  routes['DELETE /conversations/c/files/u'] = () => deletions.shift()
  await openThread()
  await workspace().attachFiles([new File(['words'], 'a.txt')])
  await Promise.all([workspace().detachFile('u'), workspace().detachFile('u')])
  expect(workspace().temporaryReference.attachmentIds).toEqual([])
})

test.each(['at the same time', 'once the first file lies in the new one'])(
  'two files on their way to a conversation that is gone reach the same new one: the second is refused %s',
  async moment => {
    await openThread()
    const second = later()
    const refusals = [9201, moment === 'at the same time' ? 9201 : second]
    const [made, files] = [
      ['d', 'e'],
      ['1', '2'],
    ]
    Object.assign(routes, {
      'POST /conversations/c/files': () => refusals.shift(),
      'GET /conversations/current': () => 9201,
      'GET /conversations': () => [],
      'POST /conversations': () => ({ ...conversation, id: made.shift() }),
    })
    for (const id of made) {
      routes[`GET /conversations/${id}/messages`] = () => ({ messages: [] })
      routes[`POST /conversations/${id}/files`] = () => ({ uploadId: files.shift() })
    }
    const attach = (name: string) => workspace().attachFiles([new File(['words'], name)])
    const both = Promise.all([attach('a.txt'), attach('b.txt')])
    await vi.waitFor(() => expect(workspace().temporaryReference.attachmentIds).toContain('1'))
    second.answer(9201)
    await both
    expect(workspace().temporaryReference.attachmentIds).toEqual(['1', '2'])
    expect(requests.filter(path => path.endsWith('d/files'))).toHaveLength(2)
  },
)

test('a question doesn’t take a file along that is being deleted', async () => {
  const deletion = later()
  let asked: unknown
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  routes['DELETE /conversations/c/files/u'] = () => deletion
  routes['POST /conversations/c/ask'] = ({ referenceGroups }) => {
    asked = referenceGroups
    return { messages: [] }
  }
  await openThread()
  await workspace().attachFiles([new File(['words'], 'a.txt')])
  const detaching = workspace().detachFile('u')
  await workspace().sendMessage('Question')
  expect(asked).toEqual([])
  deletion.answer(5000)
  await expect(detaching).rejects.toMatchObject({ bizCode: 5000 })
  expect(workspace().temporaryReference.attachmentIds).toEqual(['u'])
})

test('a file isn’t deleted that a question needs', async () => {
  const answer = later()
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  routes['DELETE /conversations/c/files/u'] = () => null
  routes['POST /conversations/c/ask'] = () => answer
  await openThread()
  await workspace().attachFiles([new File(['words'], 'a.txt')])
  const sending = workspace().sendMessage('Question')
  await workspace().detachFile('u')
  expect(workspace().temporaryReference.attachmentIds).toEqual([])
  answer.answer({ messages: [message('e', 'error', 'Too much')] })
  await sending
  workspace().reviseQuestion('e')
  expect(workspace().temporaryReference.attachmentIds).toEqual(['u'])
  await workspace().detachFile('u')
  expect(workspace().temporaryReference.attachmentIds).toEqual([])
  expect(requests).not.toContain('DELETE /conversations/c/files/u')
})

test('a question whose files have stayed in a conversation that is gone fails, and can then be asked without them', async () => {
  const asked: unknown[] = []
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  await openThread()
  await workspace().attachFiles([new File(['words'], 'a.txt')])
  routes['POST /conversations/c/ask'] = () => 9201
  routes['GET /conversations/current'] = () => ({ ...conversation, id: 'd' })
  routes['GET /conversations/d/messages'] = () => ({ messages: [] })
  routes['POST /conversations/d/ask'] = ({ referenceGroups }) => {
    asked.push(referenceGroups)
    return { messages: [] }
  }
  await workspace().sendMessage('What does it say?')
  expect(asked).toEqual([])
  await workspace().retryActiveTask(workspace().messages.at(-1)?.id)
  expect(asked).toEqual([[]])
})

test.each<[string, boolean, () => unknown]>([
  ['told to a user who has begun a new conversation', true, () => workspace().newConversation()],
  ['not told to the next user', false, () => useAuthStore.getState().login(ben, 'token-ben')],
])('that a file couldn’t be deleted is %s', async (_, isTold, goOn) => {
  const deletion = later()
  routes['POST /conversations/c/files'] = () => ({ uploadId: 'u' })
  routes['DELETE /conversations/c/files/u'] = () => deletion
  routes['POST /conversations'] = () => ({ ...conversation, id: 'new' })
  await workspace().attachFiles([new File(['words'], 'a.txt')])
  const told = workspace()
    .detachFile('u')
    .then(
      () => false,
      () => true,
    )
  await vi.waitFor(() => expect(requests).toContain('DELETE /conversations/c/files/u'))
  await goOn()
  deletion.answer(5000)
  expect(await told).toBe(isTold)
})

describe('another user', () => {
  test('gets nothing of an upload that the first user has begun', async () => {
    const upload = later()
    routes['POST /conversations/c/files'] = () => upload
    const attaching = workspace().attachFiles([new File(['words'], 'a.txt'), new File(['more'], 'b.txt')])
    await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/files'))
    await useAuthStore.getState().logout({ skipServerLogout: true })
    useAuthStore.getState().login(ben, 'token-ben')
    await attaching
    expect(workspace()).toMatchObject({ filesOnTheirWay: 0, temporaryReference: { attachmentIds: [] } })
    expect(requests.filter(path => path.endsWith('/files'))).toHaveLength(1)
  })

  test('sees nothing of the first user’s conversation, not even a late answer', async () => {
    const answer = later()
    routes['POST /conversations/c/ask'] = () => answer
    routes['POST /tasks/r/cancel'] = () => ({})
    const sending = workspace().sendMessage('Secret')
    await vi.waitFor(() => expect(requests).toContain('POST /conversations/c/ask'))
    workspace().stopGeneration()
    await useAuthStore.getState().logout({ skipServerLogout: true })
    useAuthStore.getState().login(ben, 'token-ben')
    answer.answer({ runId: 'r', messages: [message('a', 'assistant', 'Secret answer')] })
    await sending
    expect(workspace()).toMatchObject({ messages: [], currentConversationId: null, asking: false })
    expect(requests).not.toContain('POST /tasks/r/cancel')
    expect([...page.sessionEntries].join()).not.toContain('Secret')
  })
})
