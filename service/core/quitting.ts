const quit = new AbortController()

/** Aborted when the application begins to quit, so that work in the background ends. */
export const quitSignal = quit.signal

/** Whether the application is quitting: only then does closing a window really close it instead of hiding it. */
export function isQuitting(): boolean {
  return quitSignal.aborted
}

/** Called as the quit begins, before any window is asked to close. */
export function setQuitting(): void {
  quit.abort(new Error('The application is quitting'))
}
