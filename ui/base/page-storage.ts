import { createJSONStorage } from 'zustand/middleware'

/** The cached meetings fill most of the page's storage. */
export const MEETING_CACHE_KEY = 'ternwick-meetings'

let writeMeetingsAgain = (): void => undefined
/** `write` is called when the cached meetings have made room: words that were heard live are in no other place. */
export const whenMeetingsMadeRoom = (write: () => void): void => void (writeMeetingsAgain = write)

/** Stores a value that can't be loaded again. If the storage is full, the cached meetings make room. */
export function storeInPage(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {
    localStorage.removeItem(MEETING_CACHE_KEY)
    try {
      localStorage.setItem(key, value)
    } finally {
      writeMeetingsAgain()
    }
  }
}

/** The storage for zustand's `persist`. */
export const pageStorage = <State>() =>
  createJSONStorage<State>(() => ({
    getItem: key => localStorage.getItem(key),
    setItem: storeInPage,
    removeItem: key => localStorage.removeItem(key),
  }))
