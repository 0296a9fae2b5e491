let quitting = false

/** Whether the application is on its way out, so that closing a window closes it instead of hiding it. */
export function isQuitting(): boolean {
  return quitting
}

/** Called as the quit begins, before any window is asked to close. */
export function setQuitting(): void {
  quitting = true
}
