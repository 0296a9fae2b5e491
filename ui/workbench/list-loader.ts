import { errorText } from '#contract/error-text'
import { loadLatest } from '../base/load-latest'
import { renewableSignal } from '../base/renewable-signal'

interface Loading {
  /** Until the first list is there, nobody knows what it holds. Later it is refreshed without a sign. */
  loading: boolean
  /** Why the last loading failed. */
  error: string | undefined
}

export const notLoaded: Loading = { loading: true, error: undefined }

/** Makes the function with which a store refreshes its copy of a list. The function never rejects: it sets `error`. */
export function listLoader<Answer>({
  list,
  load,
  take,
  set,
}: {
  /** The store's copy as it is now. */
  list: () => readonly unknown[]
  load: () => Promise<Answer>
  take: (answer: Answer) => void
  set: (state: Partial<Loading>) => void
}): () => Promise<void> {
  const loads = renewableSignal()
  /** Whether a list has been loaded before. It may have been empty, and is then refreshed without a sign, too. */
  let isKnown = false
  return async () => {
    const signal = loads.renew()
    set({ loading: !isKnown && list().length === 0, error: undefined })
    try {
      const answer = await loadLatest(list, load, signal)
      if (signal.aborted) return
      isKnown = true
      take(answer)
      set({ loading: false })
    } catch (error) {
      if (!signal.aborted) set({ loading: false, error: errorText(error) })
    }
  }
}
