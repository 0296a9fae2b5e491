import { addSessionSteps } from '../../base/cloud/session-steps'
import type { Talks } from './talk-rules'

/** What outlives a reload of the window. */
type Kept = Pick<Talks, 'currentSessionKey' | 'isChosen' | 'drafts'>

const STORAGE_KEY = 'chat-drafts'

/**
 * The chat's own code is loaded when its page is first shown. Until then the drafts lie in the window's storage, from
 * where the next user must not get them.
 */
const forget = () => sessionStorage.removeItem(STORAGE_KEY)
addSessionSteps({ beforeSignIn: forget, signedOut: forget })

export function keepDrafts({ currentSessionKey, isChosen, drafts }: Kept): void {
  // A file that hasn't been copied yet can't be read again after a reload.
  const readyDrafts = Object.entries(drafts).map(([key, draft]) => [
    key,
    { ...draft, attachments: draft.attachments.filter(({ status }) => status === 'ready') },
  ])
  const kept = { currentSessionKey, isChosen, drafts: Object.fromEntries(readyDrafts) as Kept['drafts'] }
  try {
    sessionStorage.setItem(STORAGE_KEY, JSON.stringify(kept))
  } catch {
    // The storage is full. The talk goes on; a reload may forget what was written.
  }
}

export const keptDrafts = (): Partial<Kept> =>
  JSON.parse(sessionStorage.getItem(STORAGE_KEY) ?? '{}') as Partial<Kept>
