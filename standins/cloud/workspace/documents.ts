import { randomUUID } from 'node:crypto'
import type {
  DocumentKind,
  OutlineItem,
  ResultMeta,
  WorkspaceArtifact,
  WorkspaceMessage,
} from '#contract/meeting-workspace'
import { Refusal, type Call, type Capability } from '../capability'
import { textsIn } from '../languages/texts'
import { conversationOf, conversationsOf, messageOf, newMessage } from './conversations'
import { fromTemplate } from './outlines'
import { writeReport } from './report'
import { makeReportFile } from './report-file'
import { add, runReply, startRun, Trouble, work, type Run } from './runs'
import { makeSlides } from './slides'
import { documentTitle, languageFor, periodOf, readSources, type Sources } from './sources'
import { templateOf } from './templates'
import { themeOf } from './themes'

/** A report or deck, as a file that can be fetched. */
export interface FinishedDocument {
  bytes: Buffer
  type: string
}

const TYPES = {
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
}

/** Keeps the file, and returns its name and address. */
function publish({ state, origin }: Call, bytes: Buffer, title: string, ending: keyof typeof TYPES) {
  const id = randomUUID()
  const fileName = `${title.replaceAll(/\s?[:：]\s?/g, ' - ').replaceAll(/[\\/*?"<>|]/g, '')}.${ending}`
  state.workspace.documents.set(id, { bytes, type: TYPES[ending] })
  // Fetched by the user's own browser, which doesn't know this cloud's name.
  const host = `http://127.0.0.1:${new URL(origin).port}`
  return { fileName, fileUrl: `${host}/workspace-documents/${id}/${encodeURIComponent(fileName)}` }
}

/** In Chinese and Japanese each character counts as a word. */
const wordsIn = (markdown: string): number =>
  markdown.match(/[\p{Script=Latin}\p{Script=Cyrillic}\p{N}]+|\p{L}/gu)?.length ?? 0

async function report(call: Call, run: Run, outline: WorkspaceMessage, sources: Sources) {
  const { language } = run
  const template = templateOf('report', outline.templateCode)
  const { content, citations } = writeReport(template, outline.outline ?? [], sources, language)
  const title = documentTitle(call, run, template, language)
  const period = periodOf(sources.meetings, language)
  const bytes = await makeReportFile({ title, period, content, citations, language })
  const resultMeta = { title, wordCount: wordsIn(content), ...publish(call, bytes, title, 'docx') }
  return { content, citations, resultMeta }
}

async function slides(call: Call, run: Run, outline: WorkspaceMessage, sources: Sources) {
  const { language } = run
  const template = templateOf('ppt', outline.templateCode)
  const theme = themeOf(call.params.themeId)
  if (!theme) throw new Refusal(1001, 'No such theme')
  const title = documentTitle(call, run, template, language)
  const subtitle = periodOf(sources.meetings, language)
  const items = outline.outline ?? []
  const deck = { title, subtitle, template, outline: items, sources, theme, language }
  const { bytes, citations } = await makeSlides(deck)
  const pageCount = items.filter(({ enabled }) => enabled).length
  const resultMeta = { title, pageCount, progress: 100, ...publish(call, bytes, title, 'pptx') }
  return { content: textsIn(language).assistant.slidesReady, citations, resultMeta }
}

const makers = { report, ppt: slides }

/** Makes the document from its outline, which the user may have changed. */
async function confirm(call: Call, kind: DocumentKind) {
  const conversation = conversationOf(call)
  const { messageId, draftId, templateCode } = call.params
  const outline = messageOf(conversation, messageId, `${kind}_outline`)
  if (draftId !== outline.draftId) throw new Refusal(1001, 'No such draft')
  // An outline's new template is only noted down when the user confirms it.
  if (templateCode !== outline.templateCode) {
    const language = languageFor(call, { conversation, about: outline })
    Object.assign(outline, fromTemplate(templateOf(kind, templateCode), language))
  }
  outline.outline = call.params.outline as OutlineItem[]
  const plan = conversation.messages.find(({ id }) => id === outline.parentMessageId)
  const task = plan?.tasks?.find(({ id }) => id === outline.taskId)

  const run = startRun(call, conversation, `${kind}_generate`, outline, async working => {
    const place = { parentMessageId: outline.id, taskId: outline.taskId }
    if (!outline.outline?.some(({ enabled }) => enabled))
      throw new Trouble(textsIn(working.language).assistant.emptyOutline, place)
    const sources = await readSources(call, working)
    if (task)
      await work(call, working, outline, task, ['reading meeting context', 'writing', 'publishing file'])
    const { resultMeta, ...made } = await makers[kind](call, working, outline, sources)
    const meta: ResultMeta = {
      period: periodOf(sources.meetings, working.language),
      meetingCount: sources.meetings.length,
      sourceCount: made.citations.length,
      ...resultMeta,
    }
    add(working, newMessage({ role: `${kind}_result`, ...place, ...made, resultMeta: meta }))
    if (task) task.status = 'completed'
  })
  return runReply(call, run)
}

const KINDS: Partial<Record<WorkspaceMessage['role'], DocumentKind>> = {
  report_result: 'report',
  ppt_result: 'ppt',
}

const artifactsOf = (call: Call): WorkspaceArtifact[] =>
  conversationsOf(call)
    .flatMap(({ id: conversationId, messages }) =>
      messages.flatMap(({ id, role, createdAt, resultMeta }) => {
        const kind = KINDS[role]
        return kind ? [{ id, kind, title: resultMeta?.title ?? '', createdAt, conversationId }] : []
      }),
    )
    .sort((a, b) => b.createdAt - a.createdAt)

export const workspaceDocuments: Capability = {
  meetingService: {
    'POST meeting-workspace/conversations/:id/report/confirm': call => confirm(call, 'report'),
    'POST meeting-workspace/conversations/:id/ppt/confirm': call => confirm(call, 'ppt'),
    'GET meeting-workspace/artifacts'(call) {
      const wanted = call.query.get('kind')
      return artifactsOf(call).filter(({ kind }) => !wanted || kind === wanted)
    },
  },
  content: {
    'GET /workspace-documents/:id/:name'({ state, path }, response) {
      const found = state.workspace.documents.get(path.id ?? '')
      if (!found) return void response.writeHead(404).end()
      response.writeHead(200, {
        'Content-Type': found.type,
        'Content-Length': found.bytes.length,
        'Content-Disposition': `attachment; filename*=UTF-8''${encodeURIComponent(path.name ?? '')}`,
      })
      response.end(found.bytes)
    },
  },
}
