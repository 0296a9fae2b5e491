import { createRoot } from 'react-dom/client'
import { HashRouter } from 'react-router'
import { restoreAuthSessionFromHost } from '../shell/cloud/session-restore'
import { readSessionToken } from '../shell/cloud/session-token'
import { installTransports } from '../shell/host/install-transports'
import { IS_MAC } from '../shell/chrome/platform'
import { switchUiLanguage } from '../shell/i18n/switch-language'
import { App } from './App'
import { readBootLanguage } from './boot-language'
import { prefetchFirstScreen } from './pages'
import { markStart } from './start-timings'

/** Draws nothing before the language and the sign-in state are known, so that no screen is replaced at once. */
export function startPage(): void {
  markStart()
  document.documentElement.classList.toggle('mac', IS_MAC)
  installTransports()
  void Promise.allSettled([
    switchUiLanguage(readBootLanguage()),
    restoreAuthSessionFromHost(),
    prefetchFirstScreen(location.hash.slice(1), readSessionToken() !== ''),
  ]).then(renderApp)
}

function renderApp(): void {
  const root = document.getElementById('root')
  if (!root) throw new Error('The page has no #root')
  createRoot(root).render(
    <HashRouter>
      <App />
    </HashRouter>,
  )
  requestAnimationFrame(() => document.getElementById('boot-splash')?.remove())
}
