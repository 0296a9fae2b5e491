import { useEffect } from 'react'
import { useAuthStore } from '../base/cloud/auth-store'
import { useNetworkOnline } from '../base/cloud/network'
import { sessionSignal } from '../base/cloud/session-token'
import { resetMeetingStoreOnVersionChange, useMeetingDataStore } from './meeting-data-store'

/** The version is checked once for each window, since the application isn't updated while it runs. */
let versionChecked: Promise<void> | undefined

/** Shows the user's meetings from the cache and refreshes them from the cloud, again whenever the network returns. */
export function MeetingDataStep() {
  const online = useNetworkOnline()
  const userId = useAuthStore(({ isLoggedIn, user }) => (isLoggedIn && user?.userId?.trim()) || '')

  useEffect(() => {
    // Without a network the first try fails, and the list says so.
    if (!userId || !(online || useMeetingDataStore.getState().meetingListState === 'loading')) return
    const session = sessionSignal()
    versionChecked ??= resetMeetingStoreOnVersionChange()
    void versionChecked.then(() => {
      if (session.aborted) return
      const store = useMeetingDataStore.getState()
      store.ensureCacheUserScope(userId)
      void store.showMeetings()
    })
  }, [userId, online])

  return null
}
