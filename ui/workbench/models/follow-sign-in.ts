import type { SignInPrompt } from '#contract/providers'
import { callRoute } from '../../base/host/host-api'
import { subscribeHostEvent } from '../../base/host/host-events'

interface Request {
  /** The type of provider. */
  provider: string
  accountId: string
  label: string
}

/**
 * Signs in at a provider: resolves once the account is there, and rejects with what went wrong. `onPrompt` hears what
 * the user has to do. The signal ends only the waiting: the sign-in goes on.
 */
export async function followSignIn(
  request: Request,
  onPrompt: (prompt: SignInPrompt) => void,
  signal: AbortSignal,
): Promise<void> {
  const subscriptions: (() => void)[] = []
  /** Events of other sign-ins are left out: a closed dialog's may still be under way. */
  const listen = <T>(event: string, react: (payload: T) => void) => {
    const mine = (payload: T & { accountId: string }) => {
      if (payload.accountId === request.accountId) react(payload)
    }
    subscriptions.push(subscribeHostEvent(event, mine))
  }
  try {
    await new Promise<void>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason))
      listen('oauth:code', onPrompt)
      listen('oauth:success', () => resolve())
      listen<{ message: string }>('oauth:error', ({ message }) => reject(new Error(message)))
      callRoute('POST /api/providers/oauth/start', { body: request }).catch(reject)
    })
  } finally {
    for (const unsubscribe of subscriptions) unsubscribe()
  }
}

/** Ends whatever sign-in is under way. */
export const cancelSignIns = (): Promise<unknown> => callRoute('POST /api/providers/oauth/cancel')

/** Hands on what the user has pasted: a code, or the address at which the browser has ended. */
export const submitCode = (code: string): Promise<unknown> =>
  callRoute('POST /api/providers/oauth/submit', { body: { code } })
