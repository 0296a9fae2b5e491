import { useEffect } from 'react'
import { useAuthStore } from '../../base/cloud/auth-store'

/** Loads the user's profile: name and picture may have changed since the last start. */
export function ProfileStep() {
  useEffect(() => void useAuthStore.getState().fetchUserInfo(), [])
  return null
}
