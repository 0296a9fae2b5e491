/** A text in several languages, by language code. */
export type Texts = Record<string, string>

export interface SpokenLine {
  /** Milliseconds since the beginning of the recording. */
  at: number
  speaker: string
  text: Texts
}

/** The kinds of notes that somebody who listens takes. */
export type PointKind =
  | 'headline'
  | 'done'
  | 'decision'
  | 'risk'
  /** "What; who; by when". */
  | 'task'
  | 'next'
  | 'open'
  /** What management is needed for. */
  | 'need'
  /** "What; now; goal". */
  | 'figure'

export interface MeetingPoint {
  kind:
    | PointKind
    /** What the meeting is about, in a word or two. */
    | 'topic'
    /** What the meeting has to answer: its headline, as long as nobody has said the answer. */
    | 'question'
    /** "Branch > leaf" of the mind map. */
    | 'map'
  /** "{today}" and "{tomorrow}" stand for dates. */
  text: Texts
  /** The point's place among the meeting's notes, in which order they are told. */
  rank: number
  /** The words of the line that it was noted down at, by which it is found again in any meeting where they are said. */
  words: string
}

/** The words by which a line is known, also in a meeting that an earlier cloud has saved. */
export const wordsOf = ({ text }: Pick<SpokenLine, 'text'>): string => text.en ?? ''

export interface Notes {
  /** Markdown, or plain text whose section titles stand on lines of their own. */
  summary: string
  /** One node a line, its children indented by two more blanks. */
  mindMap: string
}

/** A meeting that took place before the cloud was started. */
export interface SampleMeeting {
  name: string
  /** As people write it: "2025-04-08 10:00". */
  createdAt: string
  language: string
  lines: SpokenLine[]
  points: MeetingPoint[]
  /** By language. Without any, they are made from the points. */
  notes: Record<string, Notes>
  pinned?: boolean
  /** What the cloud has already made of the recording. Everything else is made when somebody asks for it. */
  ready: { transcript?: boolean; translation?: string; notes?: string }
}

const PAUSE_MS = 600

/** The longest time that the sample voices take for a line, with the silence after it. They say a digit as a word. */
export function speakingTime(text: string, language: string): number {
  const spoken = language === 'zh' ? text : text.replaceAll(/\d/g, 'seventy')
  return spoken.length * (language === 'zh' ? 310 : 72) + PAUSE_MS
}

/** Gives each line its time: the lines are said one after another. */
export function timed(lines: Omit<SpokenLine, 'at'>[], language: string): SpokenLine[] {
  let at = 600
  return lines.map(line => {
    const spoken = { at, ...line }
    at += speakingTime(line.text[language] ?? '', language)
    return spoken
  })
}

/** How long a recording of these lines is. */
export function secondsOf(lines: SpokenLine[], language: string): number {
  const last = lines.at(-1)
  return last ? Math.ceil((last.at + speakingTime(last.text[language] ?? '', language)) / 1000) : 0
}

/** Reads "speaker: what is said | its translation", one line each. */
export function dialogue(text: string, language: string, otherLanguage: string): SpokenLine[] {
  const lines = text.trim().split('\n')
  return timed(
    lines.map(line => {
      const [, speaker = '', said = '', translated = ''] = /^(\d+): (.+?) \| (.+)$/.exec(line.trim()) ?? []
      return { speaker, text: { [language]: said, [otherLanguage]: translated } }
    }),
    language,
  )
}

/** Reads "kind line: English | Chinese", one note each. */
export const pointsOf = (lines: SpokenLine[], notes: string): MeetingPoint[] =>
  notes
    .trim()
    .split('\n')
    .map((note, rank) => {
      const [, kind, line, en = '', zh = ''] = /^(\w+) (\d+): (.+?) \| (.+)$/.exec(note) ?? []
      const said = lines[Number(line) - 1]
      if (!said) throw new Error(`There is no line for "${note}"`)
      return { kind: kind as MeetingPoint['kind'], text: { en, zh }, rank, words: wordsOf(said) }
    })
