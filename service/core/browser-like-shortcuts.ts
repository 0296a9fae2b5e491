import type { Input } from 'electron'

type KeyEvent = Pick<Input, 'type' | 'key' | 'code' | 'control' | 'meta' | 'shift' | 'alt'>

/**
 * Whether a key would do what it does in a browser: reload, zoom, go back, print, open the
 * developer tools. Such keys never reach the page; further modifiers make no difference.
 */
export function shouldBlockBrowserLikeShortcut(event: KeyEvent, platform = process.platform): boolean {
  const key = event.key.toLowerCase()
  if (event.code === 'F5' || key === 'f5') return true
  const isMac = platform === 'darwin'
  // On macOS the application's menu closes the window by Cmd+W, and Option with an arrow moves the cursor by a word.
  if (isMac && event.meta && key === 'w') return false
  if ((event.control || event.meta) && /^[rlwt=+\-0[\]]$/.test(key)) return true
  if (!isMac && event.alt && (key === 'arrowleft' || key === 'arrowright')) return true

  // Only the press of the keys below is kept from the page; it does see their release.
  if (event.type !== 'keyDown') return false
  const command = isMac ? event.meta : event.control
  return (
    key === 'f12' ||
    (command && (key === 'u' || key === 'p')) ||
    (command && event.shift && (key === 'i' || key === 'j' || key === 'c')) ||
    (command && event.alt && key === 'i')
  )
}
