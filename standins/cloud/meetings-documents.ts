import { MEETING_SERVICE, Refusal, type Call, type Capability } from './capability'
import { makePdfFile } from './documents/pdf-file'
import { makeWordFile } from './documents/word-file'
import { meetingOf, type Meeting } from './meetings'
import type { MindMapNode } from './meetings-texts'

/** The branches of a mind map as a list. */
const outline = (topics: MindMapNode[], indent = ''): string =>
  topics.map(({ Title, Topic }) => `${indent}- ${Title}\n${outline(Topic, `${indent}  `)}`).join('')

/** The summary and the mind map that were made last, each in its own language. */
function contentOf({ intel, createdAt }: Meeting): string {
  const newest = (kind: 'summary' | 'mindMap') =>
    [...intel.values()].findLast(one => one[kind].content)?.[kind].content
  const summary = newest('summary')
  const mindMap = newest('mindMap')
  if (!summary && !mindMap) throw new Refusal(6002, 'Meeting summary not found')
  const parts = [createdAt, summary]
  if (mindMap) {
    const { Title, Topic } = JSON.parse(mindMap) as MindMapNode
    parts.push(`# ${Title}`, outline(Topic))
  }
  return parts.filter(Boolean).join('\n\n')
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
      const meeting = meetingOf(call)
      const bytes = await make(meeting.name, contentOf(meeting))
      response.writeHead(200, { 'Content-Type': type, 'Content-Length': bytes.length }).end(bytes)
    },
  },
}
