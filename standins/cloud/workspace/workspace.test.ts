import { strFromU8, unzipSync } from 'fflate'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { LanguageCode } from '#contract/app-settings'
import type {
  MessagePage,
  RunReply,
  TaskSnapshot,
  UploadedFile,
  WorkspaceConversation,
  WorkspaceMessage,
  WorkspaceRunEvent,
} from '#contract/meeting-workspace'
import { SAMPLE_ACCOUNT } from '../accounts'
import { textsIn } from '../languages/texts'
import { meetingNamed } from '../meetings'
import { startCloud, type Cloud } from '../server'

let cloud: Cloud
let id: string
beforeEach(async () => {
  cloud = await startCloud({ port: 0 })
  cloud.state.accounts.sessions.set('a-token', SAMPLE_ACCOUNT.email)
  cloud.state.meetings.jobMs = 30
  const fields = { title: 'New', scope: {}, deviceSn: 'KV-1', environment: 'prod' }
  id = (await ask<WorkspaceConversation>('conversations', fields)).id
})
afterEach(() => cloud.close())

const request = (path: string, body?: object) =>
  fetch(`${cloud.url}/halvik-fennaro/api/meeting-workspace/${path}`, {
    method: body ? 'POST' : 'GET',
    headers: { access_token: 'a-token' },
    ...(body && { body: body instanceof FormData ? body : JSON.stringify(body) }),
  })

const ask = async <T>(path: string, body?: object): Promise<T> =>
  ((await (await request(path, body)).json()) as { data: T }).data

const meetingId = (name: string) => meetingNamed(cloud.state.meetings, name).id

const question = (text: string, meetings: string[] = [], attachmentIds: string[] = []) =>
  ask<RunReply>(`conversations/${id}/ask`, {
    question: text,
    referenceGroups: [{ groupId: 'primary', meetingIds: meetings.map(meetingId), attachmentIds }],
  })

const messages = async () => (await ask<MessagePage>(`conversations/${id}/messages`)).messages
const last = async (role: string) => (await messages()).findLast(message => message.role === role)

/** The events of one connection, until the cloud ends or cuts it. */
async function events<T = WorkspaceRunEvent>(runId = '', after = ''): Promise<T[]> {
  const response = await request(`tasks/${runId}/stream${after && `?afterEventId=${after}`}`)
  let text = ''
  const decoder = new TextDecoder()
  try {
    for await (const piece of response.body ?? [])
      text += decoder.decode(piece as Uint8Array, { stream: true })
  } catch {
    // the cloud has cut the connection
  }
  return [...text.matchAll(/^data: (.+)\n\n/gm)].map(
    ([, json = '']) => (JSON.parse(json) as { data: T }).data,
  )
}

test('an answer arrives in full despite a broken connection, quotes only the ticked meeting, and is kept', async () => {
  cloud.control.faults.push({ match: '/stream', cutAfterBytes: 2000 })
  const { runId } = await question('What was decided, and who does what?', ['Rotterdam'])
  const before = await events(runId)
  const rest = await events(runId, before.at(-1)?.eventId)
  const deltas = [...before, ...rest].filter(({ eventType }) => eventType === 'assistant.delta')
  const kept = await last('assistant')
  expect(before.length).toBeGreaterThan(0)
  expect(deltas.map(({ message }) => message?.content).join('')).toBe(kept?.content)
  expect(rest.at(-1)).toMatchObject({ eventType: 'run.completed' })
  expect(kept?.content).toContain('Dock 4 stays on paper until Friday')
  expect(new Set(kept?.citations?.map(source => source.meetingId))).toEqual(new Set([meetingId('Rotterdam')]))
})

test.each([
  ['Summarize this meeting in three sentences.', 'the Rotterdam pilot moves from 22 April'],
  ['What did we talk about?', '## What was decided'],
  ['Who is Jonas?', 'He drew the old dock plan'],
  [
    'What do I have to do?',
    'Call the printer supplier about the firmware for the small labels (Speaker 3, 8 April)',
  ],
  [
    'Draft an email to the customer.',
    'Dock 4 stays on paper until Friday, 9 May, in case the scanners let us down.\n',
  ],
  ['What is the weather tomorrow?', 'I found nothing about this'],
])('%s', async (text, answer) => {
  cloud.control.faults.push({ match: '/ask', withoutRun: true })
  await question(text, ['Rotterdam'])
  expect((await last('assistant'))?.content).toContain(answer)
})

test.each([
  ['zh', '谁负责打印机？', '致电打印机供应商'],
  ['zh', '电工什么时候来？', '4月30日电工上门'],
  ['zh', '培训什么时候开始？', '4月28日起进行现场培训'],
  ['zh', '上次的会定了什么？', '**启动时间：**试点定于5月5日启动'],
  ['zh', '接下来我该干嘛', '**发言人3：**致电打印机供应商'],
  ['zh', '写封邮件给客户', '**主题：鹿特丹试点**'],
  ['ja', '試験導入はいつ始まりますか。', '**5月5日**に延期します'],
  ['ja', 'ヨナスさんは誰ですか。', 'アントワープでスキャナーも見ています'],
  ['ru', 'Когда начинается обучение?', 'С 28 апреля идёт обучение на месте'],
  ['ru', 'Что решили?', '## Что решили\n\n- Док 4 работает на бумаге'],
  ['es', '¿Cuándo empieza el proyecto piloto?', 'se aplaza del 22 de abril al **5 de mayo**'],
  ['es', '¿Quién es Jonas?', 'ya vio los escáneres en Amberes'],
  ['de', 'Schreib eine E-Mail an den Kunden.', '**Betreff: Pilotprojekt Rotterdam**'],
  ['de', 'Was muss ich tun?', '(Sprecher 3, 8. April)'],
  ['de', 'Wann beginnt der Pilot?', 'Das Projekt startet am 5. Mai'],
  ['de', 'Worum ging es?', '## Was beschlossen wurde'],
  [
    'fr',
    'Résume la réunion.',
    'Le démarrage du projet pilote de Rotterdam est décalé du 22 avril au **5 mai**',
  ],
  ['fr', 'Décisions ?', '## Ce qui a été décidé'],
] as const)('a question in "%s" is answered in that language', async (language, text, answer) => {
  cloud.control.faults.push({ match: '/ask', withoutRun: true })
  await question(text, ['Rotterdam'])
  expect((await last('assistant'))?.content).toContain(answer)
  const titlesIn = (code: LanguageCode) =>
    Object.values(textsIn(code).templates).map(({ sections }) => sections.length)
  expect(titlesIn(language)).toEqual(titlesIn('en'))
})

test.each([
  ['用6页PPT总结一下', 'PPT：项目状态更新'],
  ['把这次会议整理成周报', '管理层周报'],
  ['スライド６枚でまとめて', 'スライド：プロジェクトの状況'],
])('"%s" orders a document', async (text, title) => {
  await events((await question(text, ['Rotterdam'])).runId)
  expect((await last('task_understanding'))?.tasks).toMatchObject([{ title }])
})

test('what a recording was transcribed in counts as its original, also when it began in another language', async () => {
  meetingNamed(cloud.state.meetings, 'Rotterdam').transcript.language = 'fr'
  await events((await question('Qui est Jonas ?', ['Rotterdam'])).runId)
  const answer = await last('assistant')
  expect(answer?.content).toMatch(/^Orateur 2\u00a0: «\u00a0Ça/)
  expect(answer?.citations).toMatchObject([{ speaker: 'Orateur 2', transcriptQuality: 'high' }])
})

test('a report on several recordings of one conversation tells everything once, below the name of its template', async () => {
  const { all } = cloud.state.meetings
  const recorded = meetingNamed(cloud.state.meetings, 'Rotterdam')
  const lines = recorded.lines.slice(0, 1)
  all.set('Monday', { ...recorded, id: 'Monday', name: 'Monday', createdAt: '2025-04-14 10:00', lines })
  all.set('Tuesday', { ...recorded, id: 'Tuesday', name: 'Tuesday', createdAt: '2025-04-15 10:00' })
  const three = ['Monday', 'Rotterdam', 'Tuesday']
  await events((await question('Who is Jonas?', three)).runId)
  expect((await last('assistant'))?.content.split('That could be Jonas')).toHaveLength(2)
  await events((await question('Write the weekly report right away', three)).runId)
  const before = await last('report_outline')
  expect(before?.reportTitle).toBe('Weekly report: Rotterdam pilot')
  const { messages = [] } = await ask<RunReply>(`conversations/${id}/apply-template`, {
    messageId: before?.id,
    kind: 'report',
    templateCode: 'risk-review',
  })
  const [{ id: messageId, ...outline } = before as WorkspaceMessage] = messages
  await events((await ask<RunReply>(`conversations/${id}/report/confirm`, { ...outline, messageId })).runId)
  const report = await last('report_result')
  expect(report?.resultMeta?.title).toBe('Risk review: Rotterdam pilot')
  const timesTold = (fact: string) => (report?.content.split(fact).length ?? 0) - 1
  expect(['The night shift hasn', 'Tell the customer', 'from 22 April'].map(timesTold)).toEqual([1, 1, 1])
  expect(report?.content).not.toContain('The question is')
})

test('the length of a Japanese report is told in characters', async () => {
  await events((await question('週報をすぐに作成してください。', ['Rotterdam'])).runId)
  const { id: messageId, ...outline } = (await last('report_outline')) as WorkspaceMessage
  await events((await ask<RunReply>(`conversations/${id}/report/confirm`, { ...outline, messageId })).runId)
  const report = await last('report_result')
  const characters = report?.content.match(/[ぁ-んァ-ヶ一-龠]/g)?.length ?? 0
  expect(characters).toBeGreaterThan(500)
  expect(report?.resultMeta?.wordCount).toBeGreaterThanOrEqual(characters)
})

test.each([
  ['Zwei Trainer kommen.\n\nDas Risiko: Einer wird krank.', 'Welche Risiken gibt es?', 'Das Risiko: Einer'],
  ['担当者が来ます。\n\n月曜日に始めることに決まりました。', '何が決まりましたか。', '月曜日に始める'],
  ['Two trainers come.\n\nMira must book the hotel.', 'What has to be done?', 'Mira must book'],
])('a file is read in any language: %s', async (content, text, answer) => {
  const form = new FormData()
  form.set('file', new File([content], 'plan.md'))
  const { uploadId } = await ask<UploadedFile>(`conversations/${id}/files`, form)
  await events((await question(text, [], [uploadId])).runId)
  expect((await last('assistant'))?.content).toMatch(new RegExp(`^## .+\n\n${answer}`))
})

test('the text for an action list may come in the next message', async () => {
  for (const text of ['Turn the following text into an action list', 'Call Jonas. Order the lockers.']) {
    cloud.control.faults.push({ match: '/ask', withoutRun: true })
    await question(text)
  }
  expect((await last('assistant'))?.content).toBe('- [ ] Call Jonas.\n- [ ] Order the lockers.')
})

test('a plan is started, its outline confirmed, and the documents can be opened', async () => {
  const form = new FormData()
  form.set('file', new File(['Two trainers come from Antwerp. There is a risk that one is ill.'], 'plan.md'))
  const { uploadId } = await ask<UploadedFile>(`conversations/${id}/files`, form)
  await events(
    (await question('Write the weekly report and make 6 slides', ['Rotterdam', '冷库'], [uploadId])).runId,
  )
  const plan = await last('task_understanding')
  const started = await ask<RunReply>(`conversations/${id}/tasks/confirm`, {
    messageId: plan?.id,
    tasks: plan?.tasks,
  })
  await events(started.runId)

  const finish = async (kind: 'report' | 'ppt', part: string) => {
    const { id: messageId, ...outline } = (await last(`${kind}_outline`)) as WorkspaceMessage
    const sections = outline.outline?.map(item => ({ ...item, enabled: !item.title.includes('Progress') }))
    const confirmed = { ...outline, messageId, outline: sections }
    await events((await ask<RunReply>(`conversations/${id}/${kind}/confirm`, confirmed)).runId)
    const result = await last(`${kind}_result`)
    const file = await (await fetch(result?.resultMeta?.fileUrl ?? '')).arrayBuffer()
    return { result, text: strFromU8(unzipSync(new Uint8Array(file))[part] ?? new Uint8Array()) }
  }
  const report = await finish('report', 'word/document.xml')
  expect(report.text).toContain('Two trainers come from Antwerp')
  expect(report.result?.content).not.toContain('## Progress')
  expect(
    new Set(report.result?.citations?.map(({ meetingId: meeting, fileName }) => meeting ?? fileName)),
  ).toEqual(new Set([meetingId('Rotterdam'), meetingId('冷库'), 'plan.md']))
  const slides = await finish('ppt', 'ppt/slides/slide2.xml')
  expect(slides.text).toContain('Cold store 3 was too warm twice')
  expect(slides.result?.resultMeta?.pageCount).toBe(5)
  expect((await last('task_understanding'))?.tasks?.map(({ status }) => status)).toEqual([
    'completed',
    'completed',
  ])
})

test('a recording that nobody has transcribed is transcribed for the question', async () => {
  await events((await question('客户投诉了什么？', ['Customer call'])).runId)
  expect((await last('assistant'))?.content).toContain('三次送货迟到')
  expect(cloud.state.meetings.all.get(meetingId('Customer call'))?.transcript.status).toBe('COMPLETED')
})

test('a stopped run is reported as cancelled and adds no answer', async () => {
  cloud.state.meetings.jobMs = 60_000
  const { runId } = await question('Help me plan the day')
  await ask(`tasks/${runId}/cancel`, {})
  expect((await events(runId)).map(({ eventType }) => eventType)).toEqual(['run.cancelled'])
  expect((await messages()).map(({ role }) => role)).toEqual(['user', 'system'])
})

test('tests can make questions and runs go wrong', async () => {
  cloud.control.faults.push({ match: '/ask', withoutRun: true, answer: '`a[0]`' })
  expect(await question('Anything')).toMatchObject({ messages: [{ role: 'user' }, { content: '`a[0]`' }] })

  cloud.control.faults.push({ match: '/ask', errorKind: 'scope_too_large', answer: 'Too many meetings' })
  const { runId } = await question('Anything')
  cloud.control.faults.push(
    { match: '/stream', bareMessages: true },
    { match: 'tasks/', status: 'interrupted' },
  )
  expect(await events<WorkspaceMessage>(runId)).toMatchObject([
    { role: 'error', actions: ['继续分析', '缩小范围'] },
  ])
  expect(await ask<TaskSnapshot>(`tasks/${runId}`)).toMatchObject({ status: 'interrupted' })
})

test('a long conversation comes in pages, the newest first', async () => {
  await fetch(`${cloud.url}/control/conversation`, { method: 'POST', body: '{"oldMessages": 120}' })
  const sizes: number[] = []
  let cursor: string | null = ''
  while (cursor !== null) {
    const page: MessagePage = await ask(
      `conversations/${id}/messages?limit=50${cursor && `&cursor=${cursor}`}`,
    )
    sizes.push(page.messages.length)
    cursor = page.nextCursor
  }
  expect(sizes).toEqual([50, 50, 20])
})
