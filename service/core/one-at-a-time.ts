/** Runs pieces of work one after another, in the order in which they came. A failure doesn't stop the next one. */
export function oneAtATime(): <T>(work: () => Promise<T>) => Promise<T> {
  let lastTurn: Promise<unknown> = Promise.resolve()
  return work => {
    const turn = lastTurn.then(work)
    lastTurn = turn.catch(() => {})
    return turn
  }
}

/** Has `work` run only once at a time: a call during a run waits for that run and gets its result. */
export function sharedRun<Args extends unknown[], T>(
  work: (...args: Args) => Promise<T>,
): (...args: Args) => Promise<T> {
  let underWay: Promise<T> | undefined
  return (...args) => {
    underWay ??= work(...args).finally(() => {
      underWay = undefined
    })
    return underWay
  }
}
