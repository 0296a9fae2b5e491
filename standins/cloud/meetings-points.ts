import type { LanguageCode } from '#contract/app-settings'
import { textsIn } from './languages/texts'
import type { Meeting } from './meetings'
import { wordsOf, type MeetingPoint, type PointKind } from './sample-meetings/sample-meeting'
import { sampleMeetings } from './sample-meetings/samples'

const pointsByWords = new Map<string, MeetingPoint[]>()
for (const point of sampleMeetings.flatMap(({ points }) => points))
  pointsByWords.set(point.words, [...(pointsByWords.get(point.words) ?? []), point])

/** The notes that belong to the meeting's lines, each with the place of its line; what matters most comes first. */
function heardIn({ lines }: Meeting): { point: MeetingPoint; line: number }[] {
  const known = new Set<MeetingPoint>() // some lines are said more than once
  return lines
    .flatMap((said, line) => (pointsByWords.get(wordsOf(said)) ?? []).map(point => ({ point, line })))
    .filter(({ point }) => !known.has(point) && known.add(point))
    .sort((a, b) => a.point.rank - b.point.rank)
}

/** Whether all notes of the meeting exist in this language. */
export const isNotedIn = (meeting: Meeting, language: LanguageCode): boolean =>
  heardIn(meeting).every(({ point }) => language in point.text)

const textsOfKind = (meeting: Meeting, wanted: MeetingPoint['kind'], language: LanguageCode): string[] =>
  heardIn(meeting)
    .filter(({ point }) => point.kind === wanted)
    .map(({ point }) => textIn(point, language))

/** Not all notes exist in all languages, but all are in English. */
const textIn = ({ text }: MeetingPoint, language: LanguageCode): string => text[language] ?? text.en ?? ''

/** What the meeting is about; its name, if that isn't known. */
export const topicOf = (meeting: Meeting, language: LanguageCode): string =>
  textsOfKind(meeting, 'topic', language)[0] ?? meeting.name

/** The leaves of the meeting's mind map: "branch > leaf". */
export const leavesOf = (meeting: Meeting, language: LanguageCode): string[] =>
  textsOfKind(meeting, 'map', language)

/** What somebody who listened to the meeting has noted down. */
export interface HeardPoint {
  kind: PointKind
  text: string
  /** Place of the line, among the meeting's lines, at which it was noted down. */
  line: number
}

export function pointsOf(meeting: Meeting, language: LanguageCode): HeardPoint[] {
  const heard = heardIn(meeting)
  const isAnswered = heard.some(({ point }) => point.kind === 'headline')
  return heard.flatMap(({ point, line }) => {
    const { kind } = point
    if (kind === 'topic' || kind === 'map' || (kind === 'question' && isAnswered)) return []
    const text = withDates(textIn(point, language), meeting, language)
    return { kind: kind === 'question' ? 'headline' : kind, text, line }
  })
}

const DAY_MS = 86_400_000

/** Notes are read on other days, too, so "today" becomes the meeting's date. */
const withDates = (text: string, { createdAt }: Meeting, language: LanguageCode): string =>
  text.replace(/\{(today|tomorrow)\}/, (_, when) => {
    const day = Date.parse(createdAt.slice(0, 10)) + (when === 'tomorrow' ? DAY_MS : 0)
    const format = { day: 'numeric', month: 'long', timeZone: 'UTC' } as const
    return new Intl.DateTimeFormat(textsIn(language).locale, format).format(day)
  })

/** The parts of a task, "What; who; by when", or of a figure, "What; now; goal". */
export const partsOf = (text: string): string[] => text.split(/[;；] ?/)

/** A point as one sentence. */
export function sentence({ kind, text }: Pick<HeardPoint, 'kind' | 'text'>, language: LanguageCode): string {
  const [first = '', second = '', third] = partsOf(text)
  const isInParts = third !== undefined && (kind === 'task' || kind === 'figure')
  return isInParts ? textsIn(language)[kind](first, second, third) : text
}
