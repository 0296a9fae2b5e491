import { useEffect } from 'react'
import { useAuthStore } from '../../shell/cloud/auth-store'
import { runWhenIdle } from '../idle'
import { prefetchPrimaryPages } from '../pages'

const TIMEOUT_MS = 1200

export function PrefetchStep() {
  const isLoggedIn = useAuthStore(state => state.isLoggedIn)
  useEffect(
    () => (isLoggedIn ? runWhenIdle(prefetchPrimaryPages, { timeoutMs: TIMEOUT_MS }) : undefined),
    [isLoggedIn],
  )
  return null
}
