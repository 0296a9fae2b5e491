/** Holds back what Chromium offers in every page and Electron doesn't: its menu, its zoom and its own keys. */
export function holdBrowserBack(): void {
  addEventListener('contextmenu', event => event.preventDefault())
  addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), { passive: false })
  addEventListener('keydown', event => isBrowserKey(event) && event.preventDefault())
}

/** Keys by which Chromium searches or saves the page, closes or fills the window, or opens one of its own. */
function isBrowserKey({ key, ctrlKey, altKey, shiftKey }: KeyboardEvent): boolean {
  if (/^F([1347]|11)$/.test(key)) return true
  if (key === 'Escape') return shiftKey
  return ctrlKey && !altKey && /^[fghjnos]$/i.test(key)
}
