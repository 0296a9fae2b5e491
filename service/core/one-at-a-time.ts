/** Runs works one after another, first come, first served. One that fails doesn't keep the next from its turn. */
export function oneAtATime(): <T>(work: () => Promise<T>) => Promise<T> {
  let lastTurn: Promise<unknown> = Promise.resolve()
  return work => {
    const turn = lastTurn.then(work)
    lastTurn = turn.catch(() => {})
    return turn
  }
}
