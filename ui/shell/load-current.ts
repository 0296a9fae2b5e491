/**
 * Loads what the page holds a copy of. An answer may lack what has been changed in that copy meanwhile: then it is
 * asked for again. Undefined when nobody wants it any longer.
 */
export async function loadCurrent<T>(
  copy: () => unknown,
  load: () => Promise<T>,
  signal: AbortSignal,
): Promise<T | undefined> {
  for (;;) {
    const before = copy()
    const answer = await load()
    if (signal.aborted) return undefined
    if (copy() === before) return answer
  }
}
