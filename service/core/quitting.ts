const quit = new AbortController()

/** Tells who works in the background that the application is on its way out. */
export const quitSignal = quit.signal

/** Whether the application is on its way out, so that closing a window closes it instead of hiding it. */
export function isQuitting(): boolean {
  return quitSignal.aborted
}

/** Called as the quit begins, before any window is asked to close. */
export function setQuitting(): void {
  quit.abort(new Error('The application is quitting'))
}
