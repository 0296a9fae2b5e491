import { useEffect } from 'react'
import { useAuthStore } from '../shell/cloud/auth-store'
import { addSessionSteps } from '../shell/cloud/session-steps'
import { resetMeetingStoreOnVersionChange, useMeetingDataStore } from './meeting-data-store'

addSessionSteps({
  beforeSignIn: () => useMeetingDataStore.getState().invalidateMeetingDataScope(),
  signedOut: () => useMeetingDataStore.getState().clearRuntimeOnLogout(),
})

/** Once for each window: it can't be updated while it runs. */
let versionChecked: Promise<void> | undefined

/** Shows the user's meetings from the cache and refreshes them from the cloud. */
export function MeetingDataStep() {
  const userId = useAuthStore(({ isLoggedIn, user }) => (isLoggedIn && user?.userId?.trim()) || '')

  useEffect(() => {
    if (!userId) return undefined
    let left = false
    versionChecked ??= resetMeetingStoreOnVersionChange()
    void versionChecked.then(() => {
      if (left) return
      const store = useMeetingDataStore.getState()
      const force = store.ensureCacheUserScope(userId)
      void store.bootstrapMeetingDataAfterAuth({ force })
    })
    return () => {
      left = true
    }
  }, [userId])

  return null
}
