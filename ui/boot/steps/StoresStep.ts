import { useEffect } from 'react'
import { useAuthStore } from '../../base/cloud/auth-store'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { runWhenIdle } from '../idle'

const TIMEOUT_MS = 3000

/** Loads stores that the signed-in user's pages need at once. Before the sign-in this waits until the page is idle. */
function initStores(): void {
  void useGatewayStore.getState().init()
  // Only the workbench's pages use the model providers.
  if (__SETTINGS__.KELVANE_WORKBENCH === 'true') {
    void import('../../workbench/models/provider-store').then(({ useProviderStore }) =>
      useProviderStore.getState().init(),
    )
  }
}

export function StoresStep() {
  const isLoggedIn = useAuthStore(state => state.isLoggedIn)
  useEffect(() => {
    if (!isLoggedIn) return runWhenIdle(initStores, { timeoutMs: TIMEOUT_MS })
    initStores()
  }, [isLoggedIn])
  return null
}
