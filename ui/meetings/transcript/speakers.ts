/** Trailing colons of either width, and the blanks around them. */
const COLON = /[:：\s]+$/

/** Whether the name is a label that the cloud has written in the language of the speech, such as "Speaker 2". */
export const isSpeakerLabel = (name: string): boolean => /^(发言人|发言者|speaker)/i.test(name)

/** "Speaker2" for a speaker whom the cloud only numbers; a real name stays as it is. */
export function formatSpeakerLabel(speaker: string, label: string, fallback: string): string {
  const name = speaker.trim()
  if (!name) return fallback
  const base = label.trim().replace(COLON, '')
  return isSpeakerLabel(name) || name.startsWith(base || label) ? name : label + name
}

const VOICES = 6

export type Voices = ReadonlyMap<string, number>

/** Each new speaker gets the next colour, from 1 to 6 and again from 1; known speakers keep theirs. */
export function assignVoices(lines: readonly { speaker: string }[], known: Voices = new Map()): Voices {
  let voices = known
  for (const { speaker } of lines) {
    if (!voices.has(speaker)) voices = new Map(voices).set(speaker, (voices.size % VOICES) + 1)
  }
  return voices
}
