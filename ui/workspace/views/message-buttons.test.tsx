import type { WorkspaceMessage, WorkspaceRole, WorkspaceTask } from '#contract/meeting-workspace'
import React from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test, vi } from 'vitest'
import { fakePage, takeToasts } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { useDeviceStore } from '../../base/cloud/device-store'
import { TooltipProvider } from '../../base/components/Tooltip'
import { randomBelow } from '../../base/random-below'
import { leaveConversation, openThread } from '../conversation'
import { changeMessage } from '../messages'
import { usePutAway } from '../put-away'
import { afterReload, selectBusy } from '../workspace-state'
import { useMeetingWorkspaceStore } from '../workspace-store'
import { MessageList } from './MessageList'
import { threadsOf } from './threads'

interface DrawnButton {
  disabled?: boolean
  onClick?: () => void
}
const drawn = vi.hoisted((): DrawnButton[] => [])

// Each button is drawn with a number, by which the page's text tells where it stands.
vi.mock(import('react/jsx-dev-runtime'), async original => {
  const runtime = await original()
  const jsxDEV: typeof runtime.jsxDEV = (type, props, ...rest) => {
    const number = type === 'button' && { 'data-number': drawn.push(props as DrawnButton) - 1 }
    return runtime.jsxDEV(type, { ...(props as object), ...number }, ...rest)
  }
  return { ...runtime, jsxDEV }
})
// Outside a browser, components are otherwise drawn from a store's first state.
vi.spyOn(React, 'useSyncExternalStore').mockImplementation((_, getState) => getState())

/** What the buttons beside a message have to do: "ask question 3", "start m7", "write m9". */
interface Meaning {
  retry?: string
  /** The question that is asked again, or put into the composer. */
  question?: string
}

const OUTLINES: Record<string, WorkspaceRole> = { report: 'report_outline', ppt: 'ppt_outline' }

const settle = async (ticks: number, isOver = () => false) => {
  for (; ticks > 0 && !isOver(); ticks--) await new Promise(resolve => setTimeout(resolve))
}

/** A cloud in which much fails. Its messages have their ids as their words. */
function startCloud(below: (limit: number) => number) {
  const talk: WorkspaceMessage[] = []
  const runs = new Map<string, object>()
  let count = 0
  const cloud = {
    /** By the id of the message. */
    meanings: new Map<string, Meaning>(),
    /** What was asked for last. */
    latest: {} as Meaning,
    /** While a button is tried, its requests are noted down here and never answered. */
    tried: undefined as string[] | undefined,
    addNote: () =>
      void add(
        { role: 'system', actions: ['重新生成上一条回答'] },
        { question: talk.findLast(({ role }) => role === 'user')?.content },
      ),
  }

  function add(fields: Partial<WorkspaceMessage>, meaning: Meaning = {}): WorkspaceMessage {
    const id = `m${count++}`
    const message = { id, role: 'assistant', content: `«${id}»`, createdAt: count, ...fields } as const
    talk.push(message)
    cloud.meanings.set(id, meaning)
    return message
  }
  const find = (id?: string) => talk.find(message => message.id === id)
  const questionOf = (message?: WorkspaceMessage): string | undefined =>
    message?.role === 'user' ? message.content : message && questionOf(find(message.parentMessageId))
  const fail = (place: Partial<WorkspaceMessage>, meaning: Meaning) =>
    add({ role: 'error', actions: below(3) ? ['重试'] : ['扩大时间范围', '继续分析'], ...place }, meaning)

  function answer(question: string): void {
    const place = { parentMessageId: add({ role: 'user', content: question }).id }
    const kinds = [
      ['answer', 'answer'],
      ['report', 'ppt'],
      ['answer', 'report'],
    ][below(6)]
    if (kinds) {
      const tasks = kinds.map((type): WorkspaceTask => ({ id: `t${count++}`, type, title: type }))
      add({ role: 'task_understanding', ...place, tasks })
    } else if (below(3)) add(place, { question })
    // The cloud doesn't always say which question an error is about.
    else fail(below(2) ? place : {}, { retry: `ask ${question}`, question })
  }
  function start(plan?: WorkspaceMessage): void {
    const { id: parentMessageId, tasks = [] } = plan ?? {}
    const question = questionOf(plan)
    for (const task of tasks.filter(({ status }) => status !== 'completed')) {
      const place = { parentMessageId, taskId: task.id }
      const role = OUTLINES[task.type ?? '']
      if (below(3) === 0) {
        fail(place, { retry: `start ${parentMessageId}`, question })
        continue
      }
      task.status = 'completed'
      if (role) add({ role, ...place, outline: [], targetPageCount: 1 })
      else add(place, tasks.every(({ type }) => type === 'answer') ? { question } : {})
    }
  }
  function write(outline?: WorkspaceMessage): void {
    const place = { parentMessageId: outline?.id, taskId: outline?.taskId }
    const role = outline?.role === 'ppt_outline' ? 'ppt_result' : 'report_result'
    if (below(2)) add({ role, ...place })
    else fail(place, { retry: `write ${outline?.id}`, question: questionOf(outline) })
  }

  fakePage().cloud = ({ url, method, body }) => {
    const [, part = ''] = /meeting-workspace(?:\/conversations\/c)?(.*)/.exec(url) ?? []
    const reply = (data: object) => ({ body: { code: 0, data } })
    const refuse = { body: { code: 5000 } }
    if (part.startsWith('/messages'))
      return cloud.tried || below(6) ? reply({ messages: structuredClone(talk) }) : refuse
    if (runs.has(part)) return reply({ ...runs.get(part), ...(below(8) === 0 && { status: 'interrupted' }) })
    if (part.endsWith('/cancel')) return below(3) ? reply({}) : refuse
    if (method !== 'POST') return reply({ id: 'c', deviceSn: 'KV-1', environment: 'prod' })

    const { question, messageId } = JSON.parse(body ?? '{}') as Record<string, string>
    const about = find(messageId)
    const does = question
      ? `ask ${question}`
      : `${part === '/tasks/confirm' ? 'start' : 'write'} ${messageId}`
    if (cloud.tried) {
      cloud.tried.push(does)
      return new Promise(() => undefined)
    }
    cloud.latest = { retry: does, question: question ?? questionOf(about) }
    if (below(5) === 0) return refuse
    const before = talk.length
    if (question) answer(question)
    else if (part === '/tasks/confirm') start(about)
    else write(about)
    const messages = structuredClone(talk.slice(before))
    if (below(4) === 0) return reply({ messages })
    const runId = `r${count++}`
    const parentMessageId = messageId ?? messages[0]?.id
    runs.set(`/tasks/${runId}`, {
      runId,
      parentMessageId,
      status: messages.some(({ role }) => role === 'error') ? 'failed' : 'completed',
      recentEvents: messages
        .filter(({ role }) => role !== 'user')
        .map(message => ({
          runId,
          eventId: `${runId}:${message.id}`,
          eventType: 'message.upsert',
          parentMessageId,
          message,
        })),
    })
    return reply({ runId })
  }
  return cloud
}

/** The messages' words, the line about a broken connection, and the buttons that belong to them. */
const PLACES_AND_BUTTONS =
  /(?:«|stream )(m\S+?|interrupted)(?:»|\.)|<button(?=[^>]*data-number="(\d+)")(?:(?!<\/button>).)*(Retry|Run again|Continue anyway|Widen the time range|Regenerate)/g

/** Does one thing after another. After each, tries all buttons that then stand beside the messages. */
async function talkAtRandom(seed: number): Promise<string[]> {
  const below = randomBelow(seed)
  const pick = <T,>(list: readonly T[]): T | undefined => list[below(list.length)]
  const cloud = startCloud(below)
  const store = useMeetingWorkspaceStore
  const idOfAny = (...roles: WorkspaceRole[]) =>
    pick(store.getState().messages.filter(({ role }) => roles.includes(role)))?.id ?? ''
  usePutAway.setState({ ids: [] })
  for (const email of ['ben@kelvane.test', 'ada@kelvane.test'])
    useAuthStore.getState().login({ email, name: '' }, 'token')
  useDeviceStore.getState().setBoundList([{ deviceId: 'KV-1' }])
  await openThread()

  const { sendMessage, confirmTasks, confirmReportOutline, confirmPptOutline, cancelTaskCard } =
    store.getState()
  const steps: Record<string, () => unknown> = {
    ask() {
      const question = `question ${told.length}`
      // The request may fail before it reaches the cloud.
      if (!selectBusy(store.getState())) cloud.latest = { retry: `ask ${question}`, question }
      return sendMessage(question)
    },
    start: () => confirmTasks(idOfAny('task_understanding')),
    writeReport: () => confirmReportOutline(idOfAny('report_outline'), []),
    makeSlides: () => confirmPptOutline(idOfAny('ppt_outline'), []),
    cancel: () => cancelTaskCard(idOfAny('report_outline', 'ppt_outline')),
    retry: () => store.getState().retryActiveTask(idOfAny('error')),
    async stop() {
      const stopped = steps[pick(['ask', 'start', 'writeReport', 'makeSlides']) ?? '']?.()
      store.getState().stopGeneration()
      await stopped
    },
    reconnect: () => store.getState().resumeActiveTask(),
    addNote: cloud.addNote,
    lookAgain: () => openThread(),
    reload() {
      store.setState(afterReload())
      return openThread()
    },
  }
  const names = [...Object.keys(steps), 'ask', 'start', 'start', 'writeReport', 'makeSlides']
  const told = [`Conversation ${seed}`]
  const faults: string[] = []

  async function tryButton(label: string, place: string, press: () => void) {
    const before = store.getState()
    const { retry, question } = cloud.meanings.get(place) ?? {}
    const tried: string[] = []
    cloud.tried = tried
    store.setState({ draft: '' })
    press()
    const draft = () => store.getState().draft
    await settle(20, () => tried.length > 0 || draft() !== '')
    const done = tried[0] ?? `revise ${draft()}`
    const aboutQuestion: Record<string, string> = {
      Regenerate: `ask ${question}`,
      'Widen the time range': `revise ${question}`,
    }
    const wanted = aboutQuestion[label] ?? retry
    if (done !== wanted) faults.push(`“${label}” at ${place} does “${done}”, not “${wanted}”`)
    leaveConversation()
    store.setState(before, true)
    cloud.tried = undefined
  }

  while (faults.length === 0 && told.length < 20) {
    const name = pick(names) ?? ''
    told.push(name)
    await steps[name]?.()
    await settle(6)
    // The page's own errors have the same words.
    for (const { id, role, content } of store.getState().messages)
      if (role === 'error' && !content.startsWith('«')) {
        cloud.meanings.set(id, cloud.latest)
        changeMessage(id, { content: `«${id}»` })
      }
    cloud.meanings.set('interrupted', cloud.latest)
    drawn.length = 0
    const page = renderToStaticMarkup(
      <TooltipProvider>
        <MessageList threads={threadsOf(store.getState().messages)} ref={null} />
      </TooltipProvider>,
    )
    const buttons = [...drawn]
    let place = ''
    for (const [, id, number, label] of page.matchAll(PLACES_AND_BUTTONS)) {
      const { disabled, onClick } = buttons[Number(number)] ?? {}
      if (id) place = id
      else if (label && onClick && !disabled) await tryButton(label, place, onClick)
    }
  }
  takeToasts()
  return faults.map(fault => `${told.join(', ')}: ${fault}`)
}

test('whatever has happened since, each button means the message beside which it stands', async () => {
  for (let seed = 1; seed <= 12; seed++) expect(await talkAtRandom(seed)).toEqual([])
}, 60_000)
