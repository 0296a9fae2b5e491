/** Holds back what Chromium offers in every page and Electron doesn't: its menu, its zoom and its own keys. */
export function holdBrowserBack(platform: string): void {
  addEventListener('contextmenu', event => event.preventDefault())
  addEventListener('wheel', event => event.ctrlKey && event.preventDefault(), { passive: false })
  addEventListener('keydown', event => isBrowserKey(event, platform) && event.preventDefault())
}

type Keys = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'>

/** Keys by which Chromium searches or saves the page, closes or fills the window, or opens one of its own. */
export function isBrowserKey({ key, ctrlKey, metaKey, altKey, shiftKey }: Keys, platform: string): boolean {
  if (/^F([1347]|11)$/.test(key)) return true
  if (key === 'Escape') return shiftKey
  // On macOS Ctrl edits the text that is being written, and Cmd+H hides the application.
  const command = platform === 'darwin' ? metaKey && key !== 'h' : ctrlKey
  return command && !altKey && /^[fghjnos]$/i.test(key)
}
