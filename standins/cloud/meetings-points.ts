import type { LanguageCode } from '#contract/app-settings'
import { textsIn } from './languages/texts'
import type { Meeting } from './meetings'
import {
  wordsOf,
  type MeetingPoint,
  type Notes,
  type PointKind,
  type SpokenLine,
  type Texts,
} from './sample-meetings/sample-meeting'
import { sampleMeetings } from './sample-meetings/samples'

/** What was said in a line, in all languages that the cloud knows now; an earlier one may have saved fewer. */
const textsByWords = new Map(
  sampleMeetings.flatMap(({ lines }) => lines).map(line => [wordsOf(line), line.text]),
)
export const textsOf = (line: SpokenLine): Texts => textsByWords.get(wordsOf(line)) ?? line.text

const notesByWords = new Map(
  sampleMeetings.flatMap(({ lines: [first], notes }) => (first ? [[wordsOf(first), notes]] : [])),
)
/** The summaries and mind maps that stand ready for this conversation, by language. */
export const preparedNotes = ({ lines: [first] }: Meeting): Record<string, Notes> =>
  (first && notesByWords.get(wordsOf(first))) ?? {}

const pointsByWords = new Map<string, MeetingPoint[]>()
for (const point of sampleMeetings.flatMap(({ points }) => points))
  pointsByWords.set(point.words, [...(pointsByWords.get(point.words) ?? []), point])

interface Heard {
  point: MeetingPoint
  meeting: Meeting
  /** Place of the line, among the meeting's lines, at which the point was noted down. */
  line: number
}

/** The notes that belong to the meetings' lines. What was said several times is noted down once. */
function heardIn(meetings: Meeting[]): Heard[] {
  const known = new Set<MeetingPoint>()
  return meetings
    .flatMap(meeting =>
      meeting.lines
        .flatMap((said, line) =>
          (pointsByWords.get(wordsOf(said)) ?? []).map(point => ({ point, meeting, line })),
        )
        .sort((a, b) => a.point.rank - b.point.rank),
    )
    .filter(({ point }) => !known.has(point) && known.add(point))
}

/** Whether all notes of the meeting exist in this language. */
export const isNotedIn = (meeting: Meeting, language: LanguageCode): boolean =>
  heardIn([meeting]).every(({ point }) => language in point.text)

const textsOfKind = (meeting: Meeting, wanted: MeetingPoint['kind'], language: LanguageCode): string[] =>
  heardIn([meeting])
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

/** What somebody who listened to the meetings has noted down. */
export interface HeardPoint extends Omit<Heard, 'point'> {
  kind: PointKind
  text: string
  /** The meeting's topic. */
  about: string
}

export function pointsOf(meetings: Meeting[], language: LanguageCode): HeardPoint[] {
  const topics = new Map(meetings.map(meeting => [meeting, topicOf(meeting, language)]))
  const heard = heardIn(meetings).map(found => ({ ...found, about: topics.get(found.meeting) ?? '' }))
  const answered = new Set(heard.filter(({ point }) => point.kind === 'headline').map(({ about }) => about))
  return heard.flatMap(({ point, ...place }) => {
    const { kind } = point
    if (kind === 'topic' || kind === 'map' || (kind === 'question' && answered.has(place.about))) return []
    const text = withDates(textIn(point, language), place.meeting, language)
    return { ...place, kind: kind === 'question' ? 'headline' : kind, text }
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
