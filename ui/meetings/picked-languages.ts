import { create } from 'zustand'
import { useAuthStore } from '../base/cloud/auth-store'
import { addSessionSteps } from '../base/cloud/session-steps'
import { storeInPage } from '../base/page-storage'
import { fieldsOf, mapOf, text } from '../base/read-record'

/** The languages that the user has chosen for what is made of a meeting. */
export interface PickedLanguages {
  /** Picked while the meeting was recorded. It is there until the cloud has taken the order for the transcript. */
  transcript?: string
  summary?: string
  mindmap?: string
}

/** Not stored with the cached texts: those are dropped when the storage is full, and at every update. */
const KEY = 'ternwick-picked-languages'

/** By user, then by meeting. */
type Choices = Record<string, Record<string, PickedLanguages>>
const readStored = mapOf(mapOf(fieldsOf<PickedLanguages>({ transcript: text, summary: text, mindmap: text })))

function readChoices(): Choices {
  try {
    return readStored(JSON.parse(localStorage.getItem(KEY) ?? '{}')) ?? {}
  } catch {
    return {} // damaged
  }
}

/** Counts the changes, for components that show a choice. */
const useChanges = create(() => 0)

const currentUser = () => useAuthStore.getState().user?.userId?.trim() ?? ''

export const pickedLanguages = (meetingId: string): PickedLanguages =>
  readChoices()[currentUser()]?.[meetingId] ?? {}

export function useLanguageToOrder(meetingId: string): string | undefined {
  useChanges()
  return pickedLanguages(meetingId).transcript
}

/** The meetings of this user whose transcripts are still to be ordered. */
export const meetingsToOrder = (): string[] =>
  Object.entries(readChoices()[currentUser()] ?? {}).flatMap(([id, { transcript }]) =>
    transcript ? [id] : [],
  )

/** "" takes the choice back. */
export function keepPickedLanguage(meetingId: string, result: keyof PickedLanguages, code: string): void {
  change(currentUser(), ({ [meetingId]: picked, ...others }) => {
    const choices = Object.entries({ ...picked, [result]: code }).filter(([, language]) => language)
    return choices.length > 0 ? { ...others, [meetingId]: Object.fromEntries(choices) } : others
  })
}

export const forgetPickedLanguages = (meetingId: string): void =>
  change(currentUser(), ({ [meetingId]: _deleted, ...others }) => others)

function change(userId: string, act: (own: Choices[string]) => Choices[string]): void {
  if (!userId) return
  const { [userId]: own = {}, ...others } = readChoices()
  const changed = act(own)
  const choices = Object.keys(changed).length > 0 ? { ...others, [userId]: changed } : others
  storeInPage(KEY, JSON.stringify(choices))
  useChanges.setState(count => count + 1, true)
}

addSessionSteps({ accountDeleted: account => change(account?.userId?.trim() ?? '', () => ({})) })
