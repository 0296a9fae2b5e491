import { storeInPage } from '../base/page-storage'
import { listOf, text } from '../base/read-record'
import { selectLiveSessionId, useLiveMeetingStore } from './live-meeting-store'

/**
 * Ids of meetings whose recording has begun here and whose end the cloud hasn't noticed yet. They outlive a crash, in
 * which nobody tells it that the recording has ended.
 */
const KEY = 'ternwick-running-recordings'

function readIds(): string[] {
  try {
    return listOf(text)(JSON.parse(localStorage.getItem(KEY) ?? '[]')) ?? []
  } catch {
    return [] // damaged
  }
}

export const rememberRecording = (id: string): void => storeInPage(KEY, JSON.stringify([...readIds(), id]))

export const forgetRecording = (id: string): void =>
  storeInPage(KEY, JSON.stringify(readIds().filter(known => known !== id)))

/** The recordings that have ended, though perhaps only this page knows it. */
export function leftRecordings(): string[] {
  const running = selectLiveSessionId(useLiveMeetingStore.getState())
  return readIds().filter(id => id !== running)
}
