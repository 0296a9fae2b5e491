/** Runs works one after another, first come, first served. One that fails doesn't keep the next from its turn. */
export function oneAtATime(): <T>(work: () => Promise<T>) => Promise<T> {
  let lastTurn: Promise<unknown> = Promise.resolve()
  return work => {
    const turn = lastTurn.then(work)
    lastTurn = turn.catch(() => {})
    return turn
  }
}

/** Work that several may ask for at once: whoever does so during a run gets the end of that run. */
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
