/** A text in several languages, by language code. */
export type Texts = Record<string, string>

export interface SpokenLine {
  /** Milliseconds since the beginning of the recording. */
  at: number
  speaker: string
  text: Texts
}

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
  /** By language. */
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
