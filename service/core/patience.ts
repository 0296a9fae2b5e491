/** Aborts `signal` with `complaint` when nothing has arrived for `ms`. */
export function startPatience(ms: number, complaint: string) {
  const controller = new AbortController()
  let timer: NodeJS.Timeout | undefined
  /** To be called when something has arrived: the next silence may last `next` milliseconds. */
  const renew = (next: number, nextComplaint: string) => {
    clearTimeout(timer)
    timer = setTimeout(() => controller.abort(new Error(nextComplaint)), next)
  }
  renew(ms, complaint)
  return { signal: controller.signal, renew, end: () => clearTimeout(timer) }
}
