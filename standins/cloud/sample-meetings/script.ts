import type { LanguageCode } from '#contract/app-settings'
import { wordsOf, type MeetingPoint, type SpokenLine } from './sample-meeting'

interface Row {
  /** Who speaks, or the kind of a note. */
  label: string
  words: string
}

/** French sets a blank before some signs. No line may break there. */
const keepSigns = (text: string) => text.replaceAll(/ (?=[:;!?»])/g, '\u00a0')

const rowsOf = (script: string): Row[] =>
  script
    .trim()
    .split('\n')
    .map(row => {
      const [, label = '', words = ''] = /^ *(\w+): (.+)$/.exec(row) ?? []
      return { label, words: keepSigns(words) }
    })

/**
 * Joins a conversation's scripts, one for each language: "2: …" is what speaker 2 says, and below it stands what a
 * listener notes down, such as "risk: …".
 */
export function joinScripts(scripts: Record<LanguageCode, string>) {
  const all = Object.entries(scripts).map(([language, script]) => ({ language, rows: rowsOf(script) }))
  const lines: Omit<SpokenLine, 'at'>[] = []
  const points: MeetingPoint[] = []
  let said = ''
  for (const [rank, { label }] of rowsOf(scripts.en).entries()) {
    const wordsIn = ({ language, rows }: (typeof all)[number]) => {
      const row = rows[rank]
      if (row?.label !== label)
        throw new Error(`Row ${rank + 1} of the script in "${language}" isn't "${label}"`)
      return [language, row.words]
    }
    const text = Object.fromEntries(all.map(wordsIn)) as Record<LanguageCode, string>
    if (/^\d+$/.test(label)) {
      lines.push({ speaker: label, text })
      said = wordsOf({ text })
    } else points.push({ kind: label as MeetingPoint['kind'], text, rank, words: said })
  }
  return { lines, points }
}
