import type { LanguageCode } from '#contract/app-settings'
import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { asksFor } from '../languages/questions'
import { listIn, textsIn } from '../languages/texts'
import type { PointKind } from '../sample-meetings/sample-meeting'
import type { Point } from './sources'

const LETTER = asksFor('letter')
export const asksForLetter = (question: string): boolean => LETTER.test(question)

const MOST_OF_A_KIND = 4

/** A draft that can be sent as it is: its sources are listed beside it, not numbered in the text. */
export function letterFrom(
  points: Point[],
  language: LanguageCode,
): { content: string; citations: WorkspaceCitation[] } {
  const ofKind = (kind: PointKind) => points.filter(point => point.kind === kind).slice(0, MOST_OF_A_KIND)
  const plain = ({ text }: Point) => text.replaceAll('**', '')
  const [headlines, decisions] = [ofKind('headline'), ofKind('decision')]
  const { letter, labelled, betweenSentences } = textsIn(language)
  const topics = listIn(language, [...new Set(points.map(({ about }) => about))])
  const news = headlines.map(plain).join(betweenSentences)
  const content = [
    `**${labelled(letter.subject, topics)}**`,
    `${letter.greeting}\n${news}`,
    ...(decisions.length > 0 ? [letter.decided, decisions.map(point => `- ${plain(point)}`).join('\n')] : []),
    letter.regards,
  ].join('\n\n')
  const sources = new Map([...headlines, ...decisions].map(({ source }) => [source.id, source]))
  return { content, citations: [...sources.values()].map((source, at) => ({ ...source, index: at + 1 })) }
}
