import { once } from 'node:events'
import { parse } from 'node:path'
import type { LanguageCode } from '#contract/app-settings'
import type { WorkspaceCitation, WorkspaceMessage } from '#contract/meeting-workspace'
import type { Call } from '../capability'
import type { Meeting } from '../meetings'
import { isRunning, transcribe } from '../meetings-jobs'
import { listIn, textsIn } from '../languages/texts'
import { isNotedIn, pointsOf, topicOf } from '../meetings-points'
import { lineIn } from '../meetings-texts'
import type { PointKind, SpokenLine } from '../sample-meetings/sample-meeting'
import type { Attachment, Passage } from './attachments'
import { questionBehind, type Conversation } from './conversations'
import { asksFor, languageOf } from '../languages/questions'
import { asksFromReport } from './plans'
import { Trouble, type Run } from './runs'
import type { Template } from './templates'

/** A statement, and where it comes from. */
export interface Point {
  kind: PointKind
  text: string
  /** The meeting's topic, or the file's name. */
  about: string
  source: WorkspaceCitation
}

/** The meetings and files of a question, and what they say. */
export interface Sources {
  meetings: Meeting[]
  files: Attachment[]
  points: Point[]
  /** Everything that was said, for questions that no point answers. */
  lines: Point[]
  /** For each meeting or file that couldn't be read, the reason. */
  notes: string[]
}

/** A message and its conversation. Every `Run` has them. */
interface Asked {
  conversation: Conversation
  about: WorkspaceMessage
}

/** The meetings and files that were ticked for the question. Without any, one "from the report" uses the report's. */
export function referenceOf({ conversation, about }: Asked): {
  meetingIds: string[]
  attachmentIds: string[]
} {
  const question = questionBehind(conversation, about)
  const { meetingIds = [], attachmentIds = [] } = question.temporaryReference ?? {}
  const report = conversation.messages.findLast(({ role }) => role === 'report_result')
  return meetingIds.length + attachmentIds.length === 0 && report && asksFromReport(question.content)
    ? referenceOf({ conversation, about: report })
    : { meetingIds, attachmentIds }
}

/** The language to answer in: that of the question, if all its meetings' notes exist in it, otherwise English. */
export function languageFor({ state }: Call, asked: Asked): LanguageCode {
  const { content } = questionBehind(asked.conversation, asked.about)
  const language = languageOf(content, asked.conversation.locale)
  const meetings = referenceOf(asked).meetingIds.map(id => state.meetings.all.get(id))
  return meetings.every(meeting => !meeting || isNotedIn(meeting, language)) ? language : 'en'
}

/** The meetings and files themselves. Fails when one of them is gone or was never the user's. */
function referredTo({ state }: Call, asked: Asked, language: LanguageCode) {
  const { meetingIds, attachmentIds } = referenceOf(asked)
  const { owner, attachments } = asked.conversation
  const meetings = meetingIds
    .map(id => state.meetings.all.get(id))
    .filter(meeting => meeting?.owner === owner)
  const files = attachmentIds.map(id => attachments.get(id))
  const all = { meetings: meetings.filter(isThere), files: files.filter(isThere) }
  if (all.meetings.length < meetingIds.length || all.files.length < attachmentIds.length)
    throw new Trouble(textsIn(language).assistant.noAccess, { errorKind: 'permission' })
  return all
}

const isThere = <T>(value: T | undefined): value is T => value !== undefined

export async function readSources(call: Call, run: Run): Promise<Sources> {
  const { language } = run
  const { quoted, assistant } = textsIn(language)
  const { meetings, files } = referredTo(call, run, language)
  const notes = files
    .filter(({ passages }) => passages.length === 0)
    .map(({ fileName }) => assistant.noText(quoted(fileName)))
  const readable: Meeting[] = []
  for (const meeting of meetings) {
    const note = await makeReadable(call, run, meeting)
    if (note) notes.push(note)
    else readable.push(meeting)
  }
  const noted = pointsOf(readable, language).map(({ meeting, line, ...point }) => ({
    ...point,
    source: sourceOf(meeting, line, language),
  }))
  const said = new Set<string>() // several meetings may have the same lines
  return {
    meetings: readable,
    files,
    points: [...noted, ...files.flatMap(pointsOfFile)],
    lines: readable
      .flatMap(meeting => linesOf(meeting, language))
      .filter(({ text }) => !said.has(text) && said.add(text)),
    notes,
  }
}

/** "7 – 8 April 2025", "2025年4月7日～2025年4月8日" */
export function periodOf(meetings: Meeting[], language: LanguageCode): string {
  const days = meetings.map(({ createdAt }) => createdAt.slice(0, 10)).sort()
  const [first, last] = [days[0], days.at(-1)]
  if (!first || !last) return ''
  const format = new Intl.DateTimeFormat(textsIn(language).locale, {
    dateStyle: 'long',
    timeZone: 'UTC',
  })
  const ends = new Set([first, last].map(day => format.format(new Date(day))))
  // The format's own ranges have no "年月日" in them: "2025/4/7 – 2025/4/8".
  return language === 'zh' || language === 'ja'
    ? [...ends].join('～')
    : format.formatRange(new Date(first), new Date(last))
}

/** What a plan says about its sources: "2 meetings, 7 – 8 April 2025, and 1 file". */
export function scopeOf(call: Call, asked: Asked, language: LanguageCode): string {
  const { assistant } = textsIn(language)
  const { meetings, files } = referredTo(call, asked, language)
  const parts = [
    ...(meetings.length > 0 ? [assistant.meetings(meetings.length, periodOf(meetings, language))] : []),
    ...(files.length > 0 ? [assistant.files(files.length)] : []),
  ]
  return listIn(language, parts) || assistant.noSources
}

/** "Weekly report: Rotterdam pilot and Cold store 3". What several meetings are about is named once. */
export function documentTitle(call: Call, asked: Asked, template: Template, language: LanguageCode): string {
  const { templates, labelled } = textsIn(language)
  const { name } = templates[template.code]
  const { meetings, files } = referredTo(call, asked, language)
  const topics = new Set([
    ...meetings.map(meeting => topicOf(meeting, language)),
    ...files.map(({ fileName }) => parse(fileName).name),
  ])
  return topics.size > 0 ? labelled(name, listIn(language, [...topics])) : name
}

/** Transcribes the meeting if that hasn't been done. Returns the reason when the meeting can't be read. */
async function makeReadable({ state }: Call, run: Run, meeting: Meeting): Promise<string | undefined> {
  const { name, transcript } = meeting
  const { quoted, assistant } = textsIn(run.language)
  if (meeting.isRecording) return assistant.isRecording(quoted(name))
  if (meeting.seconds === 0) return assistant.noRecording(quoted(name))
  if (transcript.status !== 'COMPLETED' && !meeting.newRecording)
    transcribe(state.meetings, meeting, transcript.language || meeting.language)
  while (meeting.newRecording || isRunning(meeting.transcript.status))
    await once(state.meetings.progress, meeting.id, { signal: run.stop.signal })
  return meeting.transcript.status === 'COMPLETED' ? undefined : assistant.notTranscribed(quoted(name))
}

/** The name of the meeting or file that is quoted. */
export const originOf = ({ meetingTitle, fileName = '' }: WorkspaceCitation): string =>
  meetingTitle ?? fileName

/** "00:01:11 Speaker 1 “Good.”" */
export function quote({ time, speaker, page, text }: WorkspaceCitation, language: LanguageCode): string {
  const { quoted, assistant } = textsIn(language)
  return [time, speaker, page && assistant.page(page), quoted(text ?? '')].filter(Boolean).join(' ')
}

/** Hours, minutes and seconds. */
const clock = (ms: number) => new Date(ms).toISOString().slice(11, 19)

const CONTEXT_LINES = 1

function sourceOf(meeting: Meeting, index: number, language: LanguageCode): WorkspaceCitation {
  const { id, name, createdAt, lines, transcript } = meeting
  const { speaker, labelled } = textsIn(language)
  const said = (line: SpokenLine) => lineIn(meeting, line, language)
  const line = lines[index]
  const around = lines.slice(Math.max(0, index - CONTEXT_LINES), index + CONTEXT_LINES + 1)
  return {
    id: `${id}:${index}`,
    sourceType: 'meeting',
    meetingId: id,
    meetingTitle: name,
    meetingDate: createdAt.slice(0, 10),
    speaker: line && speaker(line.speaker),
    time: clock(line?.at ?? 0),
    text: line && said(line),
    context: around.map(near => labelled(speaker(near.speaker), said(near))).join('\n'),
    // A translation may be wrong where the original isn't.
    transcriptQuality: transcript.language === language ? 'high' : 'medium',
  }
}

function linesOf(meeting: Meeting, language: LanguageCode): Point[] {
  const { quoted, labelled } = textsIn(language)
  const about = topicOf(meeting, language)
  return meeting.lines.map((_, index) => {
    const source = sourceOf(meeting, index, language)
    const text = labelled(source.speaker ?? '', quoted(source.text ?? ''))
    return { kind: 'headline', text, about, source }
  })
}

/** Words by which a file's sentence is taken for a risk, a decision and so on. The first that fit count. */
const SIGNS: [PointKind, RegExp][] = [
  ['risk', asksFor('risk')],
  ['risk', /delay|missing|broken|fail|too late|延迟|故障/i],
  ['decision', asksFor('decision')],
  ['decision', /approved|同意|批准/i],
  ['task', /\bmust\b|needs? to|to-?do|deadline|until|\bby (mon|tue|wed|thu|fri|\d)|需要|待办|截止|之前/i],
  ['task', /\b(muss|müssen|doit|doivent|deben?)\b|должн|必要/i],
  ['figure', /\d+ ?(%|€|\$|kg|km|percent)|％/i],
]

function pointsOfFile({ uploadId, fileName, passages }: Attachment): Point[] {
  const signIn = (text = '') => SIGNS.find(([, sign]) => sign.test(text))?.[0]
  const kindOf = ({ section, text }: Passage) => signIn(section) ?? signIn(text) ?? 'headline'
  return passages.map((passage, index) => ({
    kind: kindOf(passage),
    text: passage.text,
    about: fileName,
    source: {
      id: `${uploadId}:${index}`,
      sourceType: 'file',
      fileName,
      page: passage.page,
      section: passage.section,
      text: passage.text,
      context: passages
        .slice(Math.max(0, index - CONTEXT_LINES), index + CONTEXT_LINES + 1)
        .map(({ text }) => text)
        .join('\n'),
    },
  }))
}
