import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { LoadFailed } from '../components/LoadFailed'
import { ErrorBoundary } from './ErrorBoundary'

/** A page that fails takes neither the way to the others with it nor a meeting that is being recorded. */
export function PageBoundary({ children }: { children: ReactNode }) {
  const { pathname } = useLocation()
  return (
    <ErrorBoundary resetKey={pathname} fallback={tryAgain => <LoadFailed onRetry={tryAgain} />}>
      {children}
    </ErrorBoundary>
  )
}
