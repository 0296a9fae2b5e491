import { createJSONStorage } from 'zustand/middleware'

/** The cached meetings fill most of the page's storage, and can be loaded again from the cloud. */
export const MEETING_CACHE_KEY = 'ternwick-meetings'

/** Stores a value that can't be loaded again. If the storage is full, the cached meetings are deleted to make room. */
export function storeInPage(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {
    localStorage.removeItem(MEETING_CACHE_KEY)
    localStorage.setItem(key, value)
  }
}

/** The storage for zustand's `persist`. */
export const pageStorage = <State>() =>
  createJSONStorage<State>(() => ({
    getItem: key => localStorage.getItem(key),
    setItem: storeInPage,
    removeItem: key => localStorage.removeItem(key),
  }))
