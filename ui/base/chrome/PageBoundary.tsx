import { Fragment, type ComponentType, type ReactNode } from 'react'
import { useLocation } from 'react-router'
import { LoadFailed } from '../components/LoadFailed'
import { ErrorBoundary } from './ErrorBoundary'

/** A page that fails takes neither the way to the others with it nor a meeting that is being recorded. */
export function PageBoundary({
  frame: Frame = Fragment,
  children,
}: {
  /** Around what is said in the page's place. */
  frame?: ComponentType<{ children: ReactNode }>
  children: ReactNode
}) {
  const { pathname } = useLocation()
  const fallback = (tryAgain: () => void) => (
    <Frame>
      <LoadFailed onRetry={tryAgain} />
    </Frame>
  )
  return (
    <ErrorBoundary resetKey={pathname} fallback={fallback}>
      {children}
    </ErrorBoundary>
  )
}
