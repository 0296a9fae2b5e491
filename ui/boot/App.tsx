import { HUD_PATH } from '#contract/meeting-hud'
import { Suspense } from 'react'
import { Navigate, useLocation } from 'react-router'
import { MeetingExitConfirmDialog } from '../meetings/session/MeetingExitConfirmDialog'
import { requestWindowClose } from '../meetings/session/window-close'
import { NO_DELETION } from '../base/cloud/account-deletion'
import { useAuthStore } from '../base/cloud/auth-store'
import { AppToaster } from '../base/chrome/AppToaster'
import { ErrorBoundary } from '../base/chrome/ErrorBoundary'
import { TitleBar } from '../base/chrome/TitleBar'
import { WindowControls } from '../base/chrome/WindowControls'
import { TooltipProvider } from '../base/components/Tooltip'
import { LoadingSpinner } from '../base/components/Waiting'
import { DeregisterResultCard } from '../base/dialogs/DeregisterResultCard'
import { InstallNotice } from '../pages/settings/InstallNotice'
import { LogoutConfirmDialog } from '../base/dialogs/LogoutConfirmDialog'
import { FIRST_PATH, LoginDialog, MeetingHudSurface, MeetingSession } from './pages'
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
  // The floating recording window shows its meeting whether or not somebody is signed in.
  if (pathname === HUD_PATH) {
    return (
      <Suspense fallback={<RouteLoadingFallback />}>
        <MeetingHudSurface />
      </Suspense>
    )
  }
  const signedOut = authRestoring ? <Restoring /> : <SignedOut />
  return (
    <>
      {isLoggedIn ? <SignedIn /> : signedOut}
      {/* One toaster for all screens, so that a toast which tells why the screen has changed outlives the change. */}
      <AppToaster />
    </>
  )
}

function SignedIn() {
  const isDeleted = useAuthStore(state => state.deletion.is === 'done')
  const leave = () => void useAuthStore.getState().logout({ skipServerLogout: true })
  return (
    <>
      <WindowFrame />
      <div className="window">
        <Suspense fallback={<RouteLoadingFallback />}>
          <PageRoutes />
        </Suspense>
      </div>
      <Suspense>
        <MeetingSession />
      </Suspense>
      <LogoutConfirmDialog />
      <MeetingExitConfirmDialog />
      <InstallNotice />
      {isDeleted && <DeregisterResultCard variant="success" onFinish={leave} />}
    </>
  )
}

/** Shown while the service process is asked for its copy of the session: the login dialog would come too early. */
function Restoring() {
  return (
    <>
      <WindowFrame noBorder />
      <RouteLoadingFallback />
    </>
  )
}

function SignedOut() {
  const { pathname } = useLocation()
  const isDeleted = useAuthStore(state => state.deletion.is === 'done')
  const finish = () => useAuthStore.setState({ deletion: NO_DELETION })
  return (
    <>
      <WindowFrame noBorder />
      {/* Go there while signed out, so that the sign-in shows the first page at once and no other before it. */}
      {pathname !== FIRST_PATH && <Navigate to={FIRST_PATH} replace />}
      <Suspense fallback={<RouteLoadingFallback />}>
        <LoginDialog />
      </Suspense>
      {isDeleted && <DeregisterResultCard variant="loggedOut" onFinish={finish} />}
    </>
  )
}

/** The title bar and the buttons of the window. */
function WindowFrame({ noBorder }: { noBorder?: boolean }) {
  return (
    <>
      <TitleBar noBorder={noBorder} />
      <WindowControls onClose={requestWindowClose} />
    </>
  )
}

/** Shown while a page's code is loading. */
function RouteLoadingFallback() {
  return (
    <div className="fixed inset-0 grid place-items-center">
      <LoadingSpinner />
    </div>
  )
}
