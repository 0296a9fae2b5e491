import { useAuthStore } from '../base/cloud/auth-store'
import { addSessionSteps } from '../base/cloud/session-steps'
import { storeInPage } from '../base/page-storage'
import { fieldsOf, mapOf, text } from '../base/read-record'
import type { IntelTab } from './meeting-service'

/** The languages that the user has chosen for a meeting's summary and mind map. */
type PickedLanguages = Partial<Record<IntelTab, string>>

/** Not stored with the cached texts: those are dropped when the storage is full, and at every update. */
const KEY = 'ternwick-picked-languages'

/** By user, then by meeting. */
type Choices = Record<string, Record<string, PickedLanguages>>
const readStored = mapOf(mapOf(fieldsOf<PickedLanguages>({ summary: text, mindmap: text })))

function readChoices(): Choices {
  try {
    return readStored(JSON.parse(localStorage.getItem(KEY) ?? '{}')) ?? {}
  } catch {
    return {} // damaged
  }
}

const currentUser = () => useAuthStore.getState().user?.userId?.trim() ?? ''

export const pickedLanguages = (meetingId: string): PickedLanguages =>
  readChoices()[currentUser()]?.[meetingId] ?? {}

/** "" takes the choice back. */
export function keepPickedLanguage(meetingId: string, tab: IntelTab, code: string): void {
  change(currentUser(), ({ [meetingId]: picked, ...others }) => ({
    ...others,
    [meetingId]: { ...picked, [tab]: code },
  }))
}

export const forgetPickedLanguages = (meetingId: string): void =>
  change(currentUser(), ({ [meetingId]: _deleted, ...others }) => others)

function change(userId: string, act: (own: Choices[string]) => Choices[string]): void {
  if (!userId) return
  const { [userId]: own = {}, ...others } = readChoices()
  const changed = act(own)
  const choices = Object.keys(changed).length > 0 ? { ...others, [userId]: changed } : others
  storeInPage(KEY, JSON.stringify(choices))
}

addSessionSteps({ accountDeleted: account => change(account?.userId?.trim() ?? '', () => ({})) })
