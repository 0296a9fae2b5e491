import type { WorkspaceRunEvent } from '#contract/meeting-workspace'
import { beforeEach, expect, test } from 'vitest'
import { fakePage } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { DEFAULT_SESSION_SCOPE, EMPTY_TEMPORARY_REFERENCE } from '../workspace-state'
import { demoWorkspace } from './demo-workspace'

beforeEach(() => void fakePage())

const ask = (id: string, question: string) =>
  demoWorkspace.ask(id, {
    question,
    responseMode: 'strict',
    referencePolicy: 'explicit',
    referenceGroups: [],
    temporaryReference: EMPTY_TEMPORARY_REFERENCE,
  })

test('a plan is made, carried out and remembered without the cloud', async () => {
  const fields = { title: '新对话', scope: DEFAULT_SESSION_SCOPE, responseMode: 'strict' }
  const { id } = await demoWorkspace.createConversation(fields)
  const [plan] = (await ask(id, '分析风险，并生成周报和 PPT')).messages ?? []
  expect(plan?.tasks?.map(task => task.id)).toEqual(['t-risk', 't-report', 't-ppt'])

  const { runId = '' } = await demoWorkspace.confirmTasks(id, { messageId: plan?.id ?? '', tasks: [] })
  const events: WorkspaceRunEvent[] = []
  const onEvent = (event: WorkspaceRunEvent) => void events.push(event)
  const { signal } = new AbortController()
  await demoWorkspace.subscribeTaskStream(
    { runId, operation: 'task_confirm' },
    { signal, onOpen: () => undefined, onEvent },
  )
  expect(events.at(-1)?.eventType).toBe('run.completed')
  const steps = events.map(({ message }) => message?.tasks?.[0]?.progressLabel ?? '')
  expect(steps.filter(step => /第 \d\/8 页/.test(step))).toHaveLength(8)
  const shown = async () =>
    (await demoWorkspace.getMessages(id)).messages.map(({ role, content }) => `${role}: ${content}`)
  const roles = (await shown()).map(message => message.split(':')[0])
  expect(roles).toEqual(['user', 'task_understanding', 'assistant', 'report_outline', 'ppt_outline'])

  const outline = (await demoWorkspace.getMessages(id)).messages[3]
  const request = { messageId: outline?.id ?? '', outline: [], reportTitle: '', reportType: '', audience: '' }
  await demoWorkspace.confirmReport(id, { ...request, outputFormats: [] })
  expect((await shown()).slice(3)).toEqual([
    expect.stringMatching(/^report_outline: .+\n（已确认目录）$/),
    expect.stringContaining('ppt_outline'),
    'report_result: SMART 项目周报已生成',
  ])

  useAuthStore.getState().login({ email: 'ben@kelvane.test', name: 'Ben', userId: '2' }, 'token-ben')
  expect(await demoWorkspace.listConversations()).toEqual([])
})

test.each([
  ['做一份 12 页的 PPT', 9],
  ['做一份 5 页的 PPT', 5],
  ['做一份 PPT', 9],
])('%s: an outline of %i slides', async (question, slides) => {
  const { id } = await demoWorkspace.createConversation({
    title: '新对话',
    scope: DEFAULT_SESSION_SCOPE,
    responseMode: 'strict',
  })
  expect((await ask(id, question)).messages?.[0]?.outline).toHaveLength(slides)
})
