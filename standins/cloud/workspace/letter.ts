import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { inEither, type Language } from './languages'
import type { PointKind } from '../sample-meetings/sample-meeting'
import type { Point } from './sources'

export const asksForLetter = (question: string): boolean =>
  /\b(write|draft|compose|prepare)\b.*\b(e-?mail|letter|message)\b|(写|起草).*(邮件|信)/i.test(question)

const MOST_OF_A_KIND = 4

/** A draft that can be sent as it is: its sources are listed beside it, not numbered in the text. */
export function letterFrom(
  points: Point[],
  language: Language,
): { content: string; citations: WorkspaceCitation[] } {
  const ofKind = (kind: PointKind) => points.filter(point => point.kind === kind).slice(0, MOST_OF_A_KIND)
  const [headlines, decisions] = [ofKind('headline'), ofKind('decision')]
  const subject = [...new Set(points.map(({ about }) => about))].join(inEither(language, ', ', '、'))
  const content = [
    inEither(language, `**Subject: ${subject}**`, `**主题：${subject}**`),
    inEither(language, 'Hello,', '您好：'),
    headlines.map(({ text }) => text.replaceAll('**', '')).join(inEither(language, ' ', '')),
    ...(decisions.length > 0
      ? [
          inEither(language, 'This is what we have decided:', '我们的决定如下：'),
          decisions.map(({ text }) => `- ${text}`).join('\n'),
        ]
      : []),
    inEither(language, 'Kind regards', '此致敬礼'),
  ].join('\n\n')
  const sources = new Map([...headlines, ...decisions].map(({ source }) => [source.id, source]))
  return { content, citations: [...sources.values()].map((source, at) => ({ ...source, index: at + 1 })) }
}
