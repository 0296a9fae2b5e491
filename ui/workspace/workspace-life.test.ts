import type { WorkspaceMessage } from '#contract/meeting-workspace'
import { expect, test } from 'vitest'
import { fakePage, takeToasts } from '../base/cloud/fake-page'
import { useAuthStore } from '../base/cloud/auth-store'
import { useDeviceStore } from '../base/cloud/device-store'
import { ownRecords } from '../base/cloud/own-records'
import { randomBelow } from '../base/random-below'
import { listBuiltInTemplates } from './built-in-templates'
import { leaveConversation, openThread } from './conversation'
import type { ShownMessage } from './run-state'
import { awaitsTemplate, questionWaits, workspace as store } from './workspace-state'
import { useMeetingWorkspaceStore } from './workspace-store'

const TEMPLATES = listBuiltInTemplates('report')
const [FIRST_TEMPLATE] = TEMPLATES
const PAGE_SIZE = 6
const STEPS = 60

/** What stands on an outline's card. */
const cardOf = ({ templateCode, outline = [] }: Partial<WorkspaceMessage> = {}): string =>
  [templateCode, ...outline.map(({ title, enabled }) => (enabled ? title : `(${title})`))].join(' | ')

const settle = () => new Promise(resolve => setTimeout(resolve))

type Body = Record<string, string> & Partial<WorkspaceMessage>

/** Two conversations, "c" and "d", and new ones in a cloud that refuses much and takes its time for templates. */
function startCloud(below: (limit: number) => number) {
  const talks: Record<string, WorkspaceMessage[]> = { c: [], d: [] }
  /** The files that can be asked about, by conversation. */
  const files: Record<string, string[]> = {}
  /** The questions about files that their conversation doesn't have. */
  const astray: string[] = []
  /** What must stand on an outline's card, by conversation and outline. */
  const cards = new Map<string, string>()
  /** The answers about templates that are still to come, each with the card to which it leads. */
  const owed: { send: () => void; key: string; card: string }[] = []
  /** The outlines from which reports were made, each with what had to stand on its card. */
  const written: [outline: string, card: string | undefined][] = []
  let count = 0

  const outlineIn = (talk = '', wanted = '') =>
    talks[talk]?.find(({ id, role }) => role === 'report_outline' && id === wanted)
  function add(talk: string, fields: Partial<WorkspaceMessage>): WorkspaceMessage {
    const message = { role: 'assistant', content: '', id: `${count++}`, createdAt: count, ...fields } as const
    talks[talk]?.push(message)
    return message
  }
  const addPlan = (talk: string, parentMessageId: string) =>
    add(talk, { role: 'task_understanding', parentMessageId, tasks: [{ id: `t${count}` }] })
  /** Every other outline is called like the last answer. */
  function addOutline(talk: string, plan: string) {
    const answer = below(2) ? talks[talk]?.findLast(({ role }) => role === 'assistant')?.id : undefined
    const id = answer && !outlineIn(talk, answer) ? { id: answer } : {}
    const { templateCode, outline } = FIRST_TEMPLATE ?? {}
    const added = add(talk, { role: 'report_outline', parentMessageId: plan, templateCode, outline, ...id })
    cards.set(`${talk}/${added.id}`, cardOf(added))
    return added
  }
  for (const talk of Object.keys(talks)) {
    const plan = addPlan(talk, add(talk, { role: 'user', content: 'Two reports' }).id)
    add(talk, {})
    for (let outlines = 0; outlines < 2; outlines++) addOutline(talk, plan.id)
  }

  const answers: Record<string, (talk: string, body: Body) => WorkspaceMessage | undefined> = {
    '/ask'(talk, { question = '', temporaryReference }) {
      if (temporaryReference?.attachmentIds.some(id => !files[talk]?.includes(id))) astray.push(question)
      const { id } = add(talk, { role: 'user', content: question })
      return question.includes('report') ? addPlan(talk, id) : add(talk, { parentMessageId: id })
    },
    '/tasks/confirm': (talk, { messageId = '' }) => addOutline(talk, messageId),
    '/apply-template'(talk, { messageId, templateCode }) {
      const outline = outlineIn(talk, messageId)
      const items = [{ id: '1', title: `Chapter ${count++}`, enabled: true }]
      if (!outline) return undefined
      // The history may go on telling of the template from before.
      return Object.assign(below(2) ? outline : { ...outline }, { templateCode, outline: items })
    },
    '/report/confirm'(talk, { messageId = '', ...outline }) {
      written.push([cardOf(outline), cards.get(`${talk}/${messageId}`)])
      return add(talk, { role: 'report_result', parentMessageId: messageId })
    },
  }
  fakePage().cloud = async ({ url, method, body }) => {
    const { pathname, searchParams } = new URL(url)
    const [, talk = 'c', part = ''] = /conversations\/(c|d|new\d+)(\/.*|$)/.exec(pathname) ?? []
    const reply = (data: object) => ({ body: { code: 0, data } })
    if (part === '/messages') {
      const all = talks[talk] ?? []
      const end = Number(searchParams.get('cursor') ?? all.length)
      const start = Math.max(0, end - PAGE_SIZE)
      const messages = structuredClone(all.slice(start, end))
      for (let ticks = below(6); ticks > 0; ticks--) await settle()
      return reply({ messages, nextCursor: `${start}`, hasMore: start > 0 })
    }
    if (method === 'GET') return reply({ id: talk, deviceSn: 'KV-1', environment: 'prod' })
    const isRefused = below(5) === 0
    if (part.startsWith('/files')) {
      await settle()
      if (isRefused) return { body: { code: 5000 } }
      const uploadId = `file${count++}`
      if (method === 'POST') files[talk] = [...(files[talk] ?? []), uploadId]
      else files[talk] = files[talk]?.filter(id => !part.endsWith(id)) ?? []
      return reply({ uploadId })
    }
    if (pathname.endsWith('/conversations')) {
      await settle()
      if (isRefused) return { body: { code: 5000 } }
      const id = `new${count++}`
      talks[id] = []
      return reply({ id, deviceSn: 'KV-1', environment: 'prod' })
    }
    const request = JSON.parse(body ?? '{}') as Body
    const answer = !isRefused ? structuredClone(answers[part]?.(talk, request)) : undefined
    if (part === '/apply-template') {
      const builtIn = TEMPLATES.find(({ templateCode }) => templateCode === request.templateCode)
      const change = { key: `${talk}/${request['messageId']}`, card: cardOf(answer ?? builtIn) }
      await new Promise<void>(send => owed.push({ ...change, send }))
    }
    return answer ? reply({ messages: [answer] }) : { body: { code: 5000 } }
  }
  return { talks, cards, owed, written, astray, outlineIn }
}

/** Does one thing after another at the page. Answers what is wrong, and what has led to it. */
async function live(seed: number): Promise<string[]> {
  const below = randomBelow(seed)
  const pick = <T>(list: readonly T[]): T | undefined => list[below(list.length)]
  const { talks, cards, owed, written, astray, outlineIn } = startCloud(below)
  const signIn = (email: string) => {
    useAuthStore.getState().login({ email, name: '' }, 'token')
    useDeviceStore.getState().setBoundList([{ deviceId: 'KV-1' }])
    return openThread()
  }
  await signIn('ben@kelvane.test') // who leaves nothing of an earlier life
  await signIn('ada@kelvane.test')

  const workspace = () => useMeetingWorkspaceStore.getState()
  const all = (role: string) => workspace().messages.filter(message => message.role === role)
  const idOf = ({ id, serviceId = id }: ShownMessage) => serviceId
  const keyOf = (outline: ShownMessage) => `${workspace().currentConversationId}/${idOf(outline)}`
  const isAwaited = (outline: ShownMessage) => awaitsTemplate(workspace(), outline)
  /** The outlines without a report. */
  const open = () =>
    all('report_outline').filter(({ id }) => all('report_result').every(one => one.parentMessageId !== id))

  let count = 0
  const asked: string[] = []
  const faults: string[] = []
  function lookAround() {
    for (const outline of all('report_outline').filter(one => !isAwaited(one))) {
      const [card, wanted] = [cardOf(outline), cards.get(keyOf(outline))]
      if (card !== wanted) faults.push(`“${card}” stands in the place of “${wanted}”`)
    }
    for (const [outline, card] of written)
      if (outline !== card) faults.push(`A report was made from “${outline}”, not from “${card}”`)
    for (const { id } of all('assistant'))
      if (all('report_result').some(one => one.parentMessageId === id))
        faults.push('A report belongs to an answer')
    const unsent = workspace().messages.filter(({ local }) => local)
    const words = [...Object.values(talks).flat(), ...unsent].map(({ content }) => content)
    for (const question of astray) faults.push(`${question} is asked about a file that isn’t there`)
    for (const question of asked)
      if (![...words, workspace().draft].join().includes(question)) faults.push(`${question} is lost`)
  }
  /** What stood last on the cards that were changed here. */
  const changed = new Map<string, string>()
  const change = (key: string, card: string) => {
    for (const list of [cards, changed]) list.set(key, card)
  }
  /** No answer about templates reaches the page any more. Outlines that weren't changed here are as the cloud has them. */
  function giveUpTemplates() {
    for (const { key } of owed)
      cards.set(key, changed.get(key) ?? cardOf(outlineIn(...(key.split('/') as [string, string]))))
    return owed.splice(0)
  }

  /** Goes to another life of the page, where the questions that weren't sent must stand with their meetings. */
  async function keepingMeetings(goOn: () => Promise<unknown>) {
    const unsent = workspace().messages.filter(({ role, local }) => role === 'user' && local === 'unsent')
    const { currentConversationId } = workspace()
    await goOn()
    if (workspace().currentConversationId === currentConversationId) return
    const { meetingIds } = workspace().temporaryReference
    for (const { content, temporaryReference } of unsent)
      if (!temporaryReference?.meetingIds.every(id => meetingIds.includes(id)))
        faults.push(`${content} has lost its meetings`)
  }

  const steps: Record<string, () => unknown> = {
    tick() {
      const { temporaryReference, setTemporaryReference } = workspace()
      const meetingIds = [...temporaryReference.meetingIds, `${count++}`]
      setTemporaryReference({ meetingIds, meetingNames: meetingIds })
    },
    attach: () =>
      void workspace()
        .attachFiles([new File(['words'], 'a.txt')])
        .catch(() => undefined),
    detach: () =>
      workspace()
        .detachFile(pick(workspace().temporaryReference.attachmentIds) ?? '')
        .catch(() => undefined),
    beginAnew: () => keepingMeetings(workspace().newConversation),
    ask() {
      if (questionWaits(workspace())) return undefined
      const question = `<${pick(['question', 'report'])} ${count++}>`
      asked.push(question)
      return workspace().sendMessage(question)
    },
    send() {
      if (questionWaits(workspace())) return undefined
      const { draft, setDraft, sendMessage } = workspace()
      setDraft('')
      return sendMessage(draft)
    },
    startPlan: () => workspace().confirmTasks(pick(all('task_understanding'))?.id ?? ''),
    edit() {
      const outline = pick(open().filter(one => !isAwaited(one)))
      const [first, ...others] = outline?.outline ?? []
      if (!outline || !first) return
      const items = [...others, { ...first, title: `Mine ${count++}`, enabled: below(2) > 0 }]
      workspace().updateOutline(outline.id, items)
      change(keyOf(outline), cardOf({ ...outline, outline: items }))
    },
    async changeTemplate() {
      const outline = pick(open().filter(one => !isAwaited(one)))
      if (!outline) return
      cards.set(keyOf(outline), 'on its way, so that no report can be made')
      workspace().applyTemplate(outline.id, 'report', pick(TEMPLATES)?.templateCode ?? '')
      await settle()
    },
    sendTemplates() {
      for (const { send, key, card } of owed.splice(0)) {
        change(key, card)
        send()
      }
    },
    generate() {
      const outline = pick(open())
      if (outline) workspace().confirmReportOutline(outline.id, outline.outline ?? [])
    },
    retry: () => workspace().retryActiveTask(pick(all('error'))?.id ?? ''),
    async regenerate() {
      const ids = workspace().messages.map(({ id }) => id)
      const earlier = ids.slice(0, ids.indexOf(all('user').at(-1)?.id ?? ''))
      const staying = all('report_outline').filter(one => earlier.includes(one.parentMessageId ?? ''))
      await workspace().regenerate(all('assistant').at(-1)?.id ?? '')
      if (staying.some(one => !all('report_outline').includes(one))) faults.push('An outline is gone')
    },
    lookAgain: () => void openThread(),
    scrollUp: () => workspace().loadOlderMessages(),
    openOther: () =>
      keepingMeetings(() =>
        workspace().loadConversation(workspace().currentConversationId === 'c' ? 'd' : 'c'),
      ),
    async reload() {
      giveUpTemplates()
      const { name = '' } = store.persist.getOptions()
      const record = ownRecords.getItem(name) ?? ''
      leaveConversation()
      ownRecords.setItem(name, record)
      await store.persist.rehydrate()
      await openThread()
      while (workspace().hasMoreMessages && below(10) > 0) await workspace().loadOlderMessages()
      await openThread()
      const shown = workspace().messages.map(one => `${one.role} ${idOf(one)}`)
      const talk = talks[workspace().currentConversationId ?? '']?.map(({ role, id }) => `${role} ${id}`)
      const newest = talk?.slice(-shown.length).join()
      if (shown.join() !== newest) faults.push(`“${shown.join()}” is shown, not “${newest}”`)
    },
    async loseLogin() {
      const late = giveUpTemplates()
      await useAuthStore.getState().logout({ skipServerLogout: true })
      for (const { send } of late) send()
      await signIn('ada@kelvane.test')
    },
  }
  const often = ['edit', 'edit', 'changeTemplate', 'sendTemplates', 'generate', 'startPlan']
  const names = [...Object.keys(steps), ...often]
  const told = [`Life ${seed}`]
  while (faults.length === 0 && told.length < STEPS) {
    const name = pick(names) ?? ''
    told.push(name)
    await steps[name]?.()
    await settle()
    lookAround()
  }
  takeToasts()
  return faults.map(fault => `${told.join(', ')}: ${fault}`)
}

test('whatever happens, an outline is as the user has made it, and no question is lost', async () => {
  for (let seed = 1; seed <= 30; seed++) expect(await live(seed)).toEqual([])
}, 60_000)
