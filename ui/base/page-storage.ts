import { createJSONStorage } from 'zustand/middleware'

/** The recorded meetings fill most of the page's storage. The cloud has them too. */
export const MEETING_CACHE_KEY = 'ternwick-meetings'

/** Stores what can't be loaded again. In a full storage the cache makes room for it. */
export function storeInPage(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {
    localStorage.removeItem(MEETING_CACHE_KEY)
    localStorage.setItem(key, value)
  }
}

/** For `persist`. */
export const pageStorage = <State>() =>
  createJSONStorage<State>(() => ({
    getItem: key => localStorage.getItem(key),
    setItem: storeInPage,
    removeItem: key => localStorage.removeItem(key),
  }))
