import { HUD_PATH } from '#contract/meeting-hud'
import { Suspense, useState } from 'react'
import { useLocation } from 'react-router'
import { useAuthStore } from '../shell/api/auth-store'
import { AppToaster } from '../shell/chrome/AppToaster'
import { ErrorBoundary } from '../shell/chrome/ErrorBoundary'
import { TitleBar } from '../shell/chrome/TitleBar'
import { WindowControls } from '../shell/chrome/WindowControls'
import { TooltipProvider } from '../shell/components/Tooltip'
import { LoadingSpinner } from '../shell/components/Waiting'
import { DEREGISTERED_FLAG_KEY, DeregisterResultCard } from '../shell/dialogs/DeregisterResultCard'
import { LogoutConfirmDialog } from '../shell/dialogs/LogoutConfirmDialog'
import { MeetingExitConfirmDialog } from '../shell/dialogs/MeetingExitConfirmDialog'
import { IpcMeetingSessionHost, LoginDialog, MeetingHudSurface } from './pages'
import { PageRoutes } from './PageRoutes'
import { START_STEPS } from './start-steps'

export function App() {
  return (
    <ErrorBoundary>
      <TooltipProvider>
        {START_STEPS.map(Step => (
          <Step key={Step.name} />
        ))}
        <Screen />
      </TooltipProvider>
    </ErrorBoundary>
  )
}

function Screen() {
  const { pathname } = useLocation()
  const isLoggedIn = useAuthStore(state => state.isLoggedIn)
  const authRestoring = useAuthStore(state => state.authRestoring)
  // The floating window shows its meeting whatever the sign-in state.
  if (pathname === HUD_PATH) {
    return (
      <Suspense fallback={<RouteLoadingFallback />}>
        <MeetingHudSurface />
      </Suspense>
    )
  }
  if (isLoggedIn) return <SignedIn />
  return authRestoring ? <Restoring /> : <SignedOut />
}

function SignedIn() {
  return (
    <>
      <TitleBar />
      <WindowControls />
      <div className="window">
        <Suspense fallback={<RouteLoadingFallback />}>
          <PageRoutes />
        </Suspense>
      </div>
      <Suspense>
        <IpcMeetingSessionHost />
      </Suspense>
      <LogoutConfirmDialog />
      <MeetingExitConfirmDialog />
      <AppToaster />
    </>
  )
}

/** The service process may still know the session: the login dialog would come too early. */
function Restoring() {
  return (
    <>
      <TitleBar noBorder />
      <WindowControls />
      <RouteLoadingFallback />
    </>
  )
}

function SignedOut() {
  const [deregistered, setDeregistered] = useState(
    () => sessionStorage.getItem(DEREGISTERED_FLAG_KEY) === '1',
  )
  const finish = () => {
    sessionStorage.removeItem(DEREGISTERED_FLAG_KEY)
    setDeregistered(false)
  }
  return (
    <>
      <TitleBar noBorder />
      <WindowControls />
      <Suspense fallback={<RouteLoadingFallback />}>
        <LoginDialog />
      </Suspense>
      {deregistered && <DeregisterResultCard variant="loggedOut" onFinish={finish} />}
      <AppToaster />
    </>
  )
}

/** While a page's code is loading. */
function RouteLoadingFallback() {
  return (
    <div className="grid h-full min-h-screen place-items-center">
      <LoadingSpinner />
    </div>
  )
}
