import type { TFunction } from 'i18next'
import { withoutBold } from '../../base/components/markdown-signs'

export type SummaryTone = 'decision' | 'todo' | 'risk' | 'normal'

export interface SummarySection {
  id: string
  title: string
  markdown: string
  tone: SummaryTone
}

export interface SummaryDocument {
  docTitle: string
  preface: string
  sections: SummarySection[]
}

/** Titles that the cloud writes on lines of their own when it answers with plain text. */
const SUMMARY_SECTION_LABELS = [
  '会议主题',
  '参会人员',
  '讨论要点',
  '重要决策或结论',
  '待办事项',
  '会议议题',
  '会议概要',
  '核心内容',
  '会议结论',
  '决议事项',
  '行动项',
  '风险与问题',
  '其他事项',
  '会议记录',
  '时间地点',
  '会议背景',
  '下一步计划',
  '会议目标',
  '关键结论',
]

const HEADING = /^[^\S\n]*#{1,6}[^\S\n]+\S/m
const MAX_TITLE_CHARS = 24

/** Plain text as Markdown: its title and section titles become headings. Of Markdown only the line ends change. */
export function normalizeSummaryMarkdown(text: string): string {
  const plain = text.replaceAll(/\r\n?/g, '\n').trimEnd()
  if (!plain || HEADING.test(plain)) return plain
  const firstWords = plain.split('\n').findIndex(line => line.trim())
  return plain
    .split('\n')
    .map((line, index) => {
      const words = line.trim()
      const label = words.replace(/[:：]$/, '')
      if (index === firstWords && words.length <= MAX_TITLE_CHARS && /^会议纪要([:：]|$)/.test(words))
        return `# ${label}\n\n`
      return SUMMARY_SECTION_LABELS.includes(label) ? `\n## ${label}\n` : line.trimEnd()
    })
    .join('\n')
    .replaceAll(/\n{3,}/g, '\n\n')
    .trim()
}

/** Cuts a summary at its second-level headings. Without any, all but its title is one section. */
export function splitSummarySections(text: string, t: TFunction): SummaryDocument {
  let docTitle = t('devices.ipc.summaryDocTitleDefault')
  const preface: string[] = []
  const drafts: { title: string; body: string[] }[] = []
  for (const line of text.split('\n')) {
    const [, marks, heading = ''] = /^(#{1,6})\s+(.+)$/.exec(line) ?? []
    // Models like to write headings in bold, and titles are shown as plain text.
    const title = withoutBold(heading).trim()
    if (marks === '#' && drafts.length === 0 && preface.length === 0) docTitle = title
    else if (marks === '##') drafts.push({ title: title || t('devices.ipc.summaryUnnamedSection'), body: [] })
    else (drafts.at(-1)?.body ?? preface).push(line)
  }
  if (drafts.length === 0 && text.trim())
    drafts.push({ title: t('devices.ipc.summaryContentTitle'), body: preface.splice(0) })
  const sections = drafts.map(({ title, body }, index) => ({
    id: `${index}-${title}`,
    title,
    markdown: body.join('\n').trim(),
    tone: classifySummaryTone(title),
  }))
  return { docTitle, preface: preface.join('\n').trim(), sections }
}

/** A section's tone by its title. The first pattern that fits decides. */
const TONES: [SummaryTone, RegExp][] = [
  ['decision', /决议|决策|结论|决定/],
  ['todo', /待办|行动|todo|to-do|计划/i],
  ['risk', /风险|问题|阻塞|异常|注意/],
]

export const classifySummaryTone = (title: string): SummaryTone =>
  TONES.find(([, words]) => words.test(title))?.[0] ?? 'normal'
