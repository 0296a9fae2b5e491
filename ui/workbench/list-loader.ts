import { errorText } from '#contract/error-text'
import { renewableSignal } from '../base/renewable-signal'

interface Loading {
  /** There is nothing to show yet. A list that is there is refreshed behind it. */
  loading: boolean
  /** Why the last loading failed. */
  error: string | undefined
}

export const notLoaded: Loading = { loading: false, error: undefined }

/** For a store with the copy of a list: makes what brings the copy up to date. That never rejects. */
export function listLoader<Answer>({
  list,
  load,
  take,
  set,
}: {
  /** The copy as it stands. */
  list: () => readonly unknown[]
  load: () => Promise<Answer>
  take: (answer: Answer) => void
  set: (state: Partial<Loading>) => void
}): () => Promise<void> {
  const loads = renewableSignal()
  /** An empty list is something to show, too. */
  let isKnown = false
  return async () => {
    const signal = loads.renew()
    set({ loading: !isKnown && list().length === 0, error: undefined })
    try {
      let before: readonly unknown[]
      let answer: Answer
      do {
        before = list()
        answer = await load()
        if (signal.aborted) return
        // The answer may lack what has been changed meanwhile.
      } while (list() !== before)
      isKnown = true
      take(answer)
      set({ loading: false })
    } catch (error) {
      if (!signal.aborted) set({ loading: false, error: errorText(error) })
    }
  }
}
