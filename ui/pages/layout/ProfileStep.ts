import { useEffect } from 'react'
import { useAuthStore } from '../../base/cloud/auth-store'

/** Name and picture may have changed since the last start. */
export function ProfileStep() {
  useEffect(() => void useAuthStore.getState().fetchUserInfo(), [])
  return null
}
