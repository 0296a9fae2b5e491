import { MEETING_SERVICE, Refusal, type Call, type Capability } from './capability'
import { makePdfFile } from './documents/pdf-file'
import { makeWordFile } from './documents/word-file'
import { knownLanguage, textsIn } from './languages/texts'
import { meetingOf, type Meeting } from './meetings'
import { intelContent, timeOf, type MindMapNode } from './meetings-texts'

/** The branches of a mind map as a list. */
const outline = (topics: MindMapNode[], indent = ''): string =>
  topics.map(({ Title, Topic }) => `${indent}- ${Title}\n${outline(Topic, `${indent}  `)}`).join('')

/** The summary or mind map that was made last, and its language. One that is missing is made in the meeting's. */
function newest(meeting: Meeting, kind: 'summary' | 'mindMap'): { language: string; content: string } {
  const { intel, transcript } = meeting
  const [language, made] = [...intel].findLast(([, parts]) => parts[kind].content) ?? [transcript.language]
  return { language, content: made?.[kind].content ?? intelContent(meeting, kind, language) }
}

/** The first line of a summary is its title, in plain text too. */
const TITLE = /^(?:# )?(.+)\n+/
/** Until somebody renames it, a meeting is called by its time. */
const IS_TIME = /^[\d\s:-]+$/

/** A meeting's document has one title, and tells the date once. */
function documentOf(meeting: Meeting): { title: string; markdown: string } {
  if (meeting.transcript.status !== 'COMPLETED') throw new Refusal(6003, 'ASR is not ready')
  const { name, createdAt } = meeting
  const { content: summary, language } = newest(meeting, 'summary')
  const title = IS_TIME.test(name) ? (TITLE.exec(summary)?.[1] ?? name) : name
  const tellsDate =
    title.includes(createdAt.slice(0, 10)) ||
    summary.includes(timeOf(meeting, knownLanguage(language) ?? 'en'))
  const mindMap = newest(meeting, 'mindMap')
  const branches = outline((JSON.parse(mindMap.content) as MindMapNode).Topic)
  const parts = [
    tellsDate ? '' : createdAt,
    // The file has its title apart, so the sections become headings of the first rank.
    summary.replace(TITLE, '').replaceAll(/^##/gm, '#'),
    branches && `# ${textsIn(knownLanguage(mindMap.language) ?? 'en').summary.mindMap}\n\n${branches}`,
  ]
  return { title, markdown: parts.filter(Boolean).join('\n\n') }
}

const FORMATS = {
  docx: {
    make: makeWordFile,
    type: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  },
  pdf: { make: makePdfFile, type: 'application/pdf' },
}

export const meetingDocuments: Capability = {
  content: {
    async [`GET ${MEETING_SERVICE}/meeting-summary/:id/download`](call: Call, response) {
      const { make, type } = FORMATS[call.query.get('format') === 'pdf' ? 'pdf' : 'docx']
      const { title, markdown } = documentOf(meetingOf(call))
      const bytes = await make(title, markdown)
      response.writeHead(200, { 'Content-Type': type, 'Content-Length': bytes.length }).end(bytes)
    },
  },
}
