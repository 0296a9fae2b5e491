/** Ends a request after a silence. */
export function startPatience(ms: number, complaint: string) {
  const controller = new AbortController()
  let timer: NodeJS.Timeout | undefined
  /** Something has arrived: the next silence may last so long. */
  const renew = (next: number, nextComplaint: string) => {
    clearTimeout(timer)
    timer = setTimeout(() => controller.abort(new Error(nextComplaint)), next)
  }
  renew(ms, complaint)
  return { signal: controller.signal, renew, end: () => clearTimeout(timer) }
}
