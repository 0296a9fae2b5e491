let quitting = false

/** Whether the application is on its way out, so that closing a window closes it instead of hiding it. */
export function isQuitting(): boolean {
  return quitting
}

export function setQuitting(value = true): void {
  quitting = value
}
