import { HUD_PATH } from '#contract/meeting-hud'
import { useLayoutEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { HashRouter } from 'react-router'
import { useAuthStore } from '../base/cloud/auth-store'
import { restoreAuthSessionFromHost } from '../base/cloud/session-restore'
import { isSignOutDue, readSessionToken } from '../base/cloud/session-token'
import { installTransports } from '../base/host/install-transports'
import { IS_MAC } from '../base/chrome/platform'
import { keepKeyboardPlace } from '../base/components/keyboard-place'
import { measureScrollbar } from '../base/components/scrollbar-width'
import { i18n } from '../base/i18n/i18n'
import { switchUiLanguage } from '../base/i18n/switch-language'
import { App } from './App'
import { readBootLanguage } from './boot-language'
import { ignoreStraySecondClicks } from './double-clicks'
import { FIRST_PATH, prefetchFirstScreen } from './pages'
import { markStart } from './start-timings'

/** Draws the first screen once language, font and sign-in state are there, so that it isn't replaced a moment later. */
export function startPage(): void {
  markStart()
  document.documentElement.classList.toggle('mac', IS_MAC)
  installTransports()
  keepKeyboardPlace()
  ignoreStraySecondClicks()
  measureScrollbar()
  i18n.on('languageChanged', language => {
    document.documentElement.lang = language
  })
  // Without this, the first frame would show no page, only the redirect from "/".
  if (location.hash.length < 3) history.replaceState(null, '', `#${FIRST_PATH}`)
  // The floating window shares the main window's storage, and opens while that one still waits for the meeting.
  if (isSignOutDue() && location.hash !== `#${HUD_PATH}`) void useAuthStore.getState().logout()
  const language = readBootLanguage()
  void Promise.allSettled([
    switchUiLanguage(language),
    // Cyrillic letters have a font file of their own.
    document.fonts.load('1em "Source Sans 3 Variable"', language.startsWith('ru') ? 'Aя' : 'A'),
    restoreAuthSessionFromHost(),
    prefetchFirstScreen(location.hash.slice(1), readSessionToken() !== ''),
  ]).then(renderApp)
}

function renderApp(): void {
  const root = document.getElementById('root')
  if (!root) throw new Error('The page has no #root')
  createRoot(root).render(<Page />)
}

function Page() {
  // Removes the splash screen in the same frame that shows the first screen.
  useLayoutEffect(() => document.getElementById('boot-splash')?.remove(), [])
  return (
    <HashRouter>
      <App />
    </HashRouter>
  )
}
