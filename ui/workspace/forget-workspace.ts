import { addSessionSteps } from '../base/cloud/session-steps'

export const WORKSPACE_STORAGE_KEY = 'meeting-workspace-store-v2'
export const DEMONSTRATION_STORAGE_KEY = 'meeting-workspace-demonstration'

/**
 * The workspace's own code is loaded when its page is first shown. Until then its conversation lies in the
 * window's storage, from where the next user must not get it.
 */
const forget = () => {
  for (const key of [WORKSPACE_STORAGE_KEY, DEMONSTRATION_STORAGE_KEY]) sessionStorage.removeItem(key)
}
addSessionSteps({ beforeSignIn: forget, signedOut: forget })
