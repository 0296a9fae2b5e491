import { Fragment, type ComponentType, type ReactNode } from 'react'
import { useLocation } from 'react-router'
import { isRecording } from '../cloud/session-steps'
import { LoadFailed } from '../components/LoadFailed'
import { ErrorBoundary } from './ErrorBoundary'

/** Catches a page's failure, so that the navigation and a running recording go on. */
export function PageBoundary({
  frame: Frame = Fragment,
  children,
}: {
  /** Wraps the message that is shown in place of the failed page. */
  frame?: ComponentType<{ children: ReactNode }>
  children: ReactNode
}) {
  const { pathname } = useLocation()
  const fallback = (drawAgain: () => void) => {
    // Code that couldn't be loaded is asked for again only by a new window, which would end a running meeting.
    const tryAgain = () => (isRecording() ? drawAgain() : window.location.reload())
    return (
      <Frame>
        <LoadFailed onRetry={tryAgain} />
      </Frame>
    )
  }
  return (
    <ErrorBoundary resetKey={pathname} fallback={fallback}>
      {children}
    </ErrorBoundary>
  )
}
