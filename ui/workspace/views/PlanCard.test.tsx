import type { WorkspaceMessage, WorkspaceTask } from '#contract/meeting-workspace'
import React from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test, vi } from 'vitest'
import { fakePage } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { useDeviceStore } from '../../base/cloud/device-store'
import { TooltipProvider } from '../../base/components/Tooltip'
import { openThread } from '../conversation'
import { dispatchRunAction } from '../messages'
import { afterReload } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { MessageList } from './MessageList'
import { threadsOf } from './threads'

const message = (id: string, role: WorkspaceMessage['role'], fields: Partial<WorkspaceMessage> = {}) =>
  ({ id, role, content: `«${id}»`, createdAt: 1, ...fields }) satisfies WorkspaceMessage
const task: WorkspaceTask = { id: 't', title: 'Weekly report', type: 'report', status: 'pending' }
const ofTask = { parentMessageId: 'plan', taskId: 't' }
const plan = message('plan', 'task_understanding', { tasks: [task], requiresConfirmation: true })

/** Opens a conversation in a cloud that starts every run that it is asked for, and never tells how far it is. */
async function open(...messages: WorkspaceMessage[]) {
  const page = fakePage(({ url, method }) => {
    if (url.includes('/tasks/r')) return new Promise(() => undefined)
    const data = url.includes('/messages') ? { messages } : { id: 'c', deviceSn: 'KV-1', environment: 'prod' }
    return { body: { code: 0, data: method === 'POST' ? { runId: 'r' } : data } }
  })
  for (const email of ['ben@kelvane.test', 'ada@kelvane.test'])
    useAuthStore.getState().login({ email, name: '' }, 'token')
  useDeviceStore.getState().setBoundList([{ deviceId: 'KV-1' }])
  await openThread()
  return page
}

// Outside a browser, components are otherwise drawn from a store's first state.
vi.spyOn(React, 'useSyncExternalStore').mockImplementation((_, getState) => getState())
const drawn = (): string =>
  renderToStaticMarkup(
    <TooltipProvider>
      <MessageList threads={threadsOf(useMeetingWorkspaceStore.getState().messages)} ref={null} />
    </TooltipProvider>,
  )

test.each<[WorkspaceTask['status'], boolean]>([
  ['pending', false],
  ['queued', false],
  ['waiting_user_input', false],
  ['running', true],
  ['completed', true],
])('a plan whose task the cloud calls “%s” was started: %s', async (status, wasStarted) => {
  await open({ ...plan, tasks: [{ ...task, status }] })
  expect(drawn().includes('>Start<')).toBe(!wasStarted)
})

test('a plan can be started though the conversation couldn’t be loaded after the question', async () => {
  await open(message('q', 'user'))
  const event = { runId: 'asked', parentMessageId: 'q', createdAt: 1 }
  dispatchRunAction({
    type: 'event.received',
    event: { ...event, eventId: '1', eventType: 'message.upsert', message: plan },
  })
  dispatchRunAction({ type: 'event.received', event: { ...event, eventId: '2', eventType: 'run.completed' } })
  expect(drawn()).toContain('>Start<')
})

test.each<[string, WorkspaceMessage[], string]>([
  [
    'can be started though its own tasks name it as their parent',
    [{ ...plan, tasks: [{ ...task, parentMessageId: 'plan' }] }],
    '>Start<',
  ],
  ['shows the answer of its task', [plan, message('answer', 'assistant', ofTask)], '«answer»'],
  ['shows the error of its task', [plan, message('error', 'error', ofTask)], '«error»'],
])('a plan whose start the cloud doesn’t note %s', async (_, messages, shown) => {
  await open(...messages)
  expect(drawn()).toContain(shown)
})

test('a task that the cloud doesn’t call stopped seems to run only while the assistant is at work on it', async () => {
  await open({ ...plan, requiresConfirmation: false })
  expect(drawn()).toContain('>Waiting<')
  const { confirmTasks, sendMessage } = useMeetingWorkspaceStore.getState()
  await confirmTasks('plan')
  expect(drawn()).toContain('>Running<')

  await open({ ...plan, requiresConfirmation: false })
  await sendMessage('今天先做什么？')
  expect(drawn()).toContain('>Waiting<')
})

test.each(['cancelled', 'failed'] as const)(
  'a task that the cloud calls “%s” begins anew with its plan, and is completed by an answer without a run',
  async status => {
    const page = await open({ ...plan, tasks: [{ ...task, status }] })
    page.cloud = () => ({ body: { code: 0, data: { messages: [message('answer', 'assistant', ofTask)] } } })
    const starting = useMeetingWorkspaceStore.getState().confirmTasks('plan')
    expect(drawn()).toContain('>Running<')
    await starting
    expect(drawn()).toMatch(/>Completed<.*«answer»/)
  },
)

test('a plan that is started before the history has come shows no finished task', async () => {
  await open(plan)
  const tasks = [task]
  dispatchRunAction({ type: 'run.pending', runId: 'asked', parentMessageId: 'q', tasks, now: 1 })
  const end = { runId: 'asked', eventId: '1', eventType: 'run.completed', createdAt: 1 } as const
  dispatchRunAction({ type: 'event.received', event: end })
  await useMeetingWorkspaceStore.getState().confirmTasks('plan')
  expect(drawn()).toContain('>Running<')
})

test('a task keeps its name while its document is made', async () => {
  await open(plan, message('outline', 'report_outline', ofTask))
  useMeetingWorkspaceStore.getState().confirmReportOutline('outline', [])
  await vi.waitFor(() => expect(useMeetingWorkspaceStore.getState().activeTaskRunId).toBe('r'))
  expect(drawn()).toMatch(/<h3[^>]*>Weekly report</)
})

test('a task keeps its name and its kind though a run from before a reload tells only of its progress', async () => {
  await open({ ...plan, tasks: [{ ...task, title: 'Open points', type: 'answer' }] })
  const progress = { id: 'p', role: 'task_progress', taskId: 't', content: 'queued' } as const
  const event = { runId: 'found', eventId: '1', eventType: 'run.progress', createdAt: 1 } as const
  dispatchRunAction({
    type: 'event.received',
    event: { ...event, parentMessageId: 'plan', message: progress },
  })
  expect(drawn()).toMatch(/<h3[^>]*>Open points</)
  expect(drawn()).not.toContain('skeleton')
})

test('a question is seen to be answered right after a reload, before the cloud says what its run is for', async () => {
  await open(message('q', 'user'))
  await useMeetingWorkspaceStore.getState().sendMessage('今天先做什么？')
  useMeetingWorkspaceStore.setState(afterReload())
  await openThread()
  expect(drawn()).toContain('Generating…')
})
