import type { SignedInUser } from './host-session'

/**
 * What a store does when a session begins and ends. Stores that are built on the signed-in user
 * add their steps here; they run in the order in which they were added.
 */
interface SessionSteps {
  /** Runs before the new user's token is stored. The user is null only if a restored session has lost its own. */
  beforeSignIn?(user: SignedInUser | null): void
  signedOut?(): void
  /** The cloud has deleted the account: its data here is deleted too. Another user may have signed in meanwhile. */
  accountDeleted?(account: SignedInUser | null): void
  /** Whether something runs that goes on without the login. An expired session then ends with `endExpiredSession`. */
  isRecording?(): boolean
}

const steps: SessionSteps[] = []
export const addSessionSteps = (own: SessionSteps): void => void steps.push(own)

export const runBeforeSignIn = (user: SignedInUser | null): void =>
  steps.forEach(step => step.beforeSignIn?.(user))
export const runSignedOut = (): void => steps.forEach(step => step.signedOut?.())
export const isRecording = (): boolean => steps.some(step => step.isRecording?.())
export const runAccountDeleted = (account: SignedInUser | null): void =>
  steps.forEach(step => step.accountDeleted?.(account))
