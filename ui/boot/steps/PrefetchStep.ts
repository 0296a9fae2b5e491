import { useEffect } from 'react'
import { useAuthStore } from '../../base/cloud/auth-store'
import { runWhenIdle } from '../idle'
import { prefetchNextPages } from '../pages'

const TIMEOUT_MS = 1200

export function PrefetchStep() {
  const isLoggedIn = useAuthStore(state => state.isLoggedIn)
  useEffect(() => runWhenIdle(() => prefetchNextPages(isLoggedIn), { timeoutMs: TIMEOUT_MS }), [isLoggedIn])
  return null
}
