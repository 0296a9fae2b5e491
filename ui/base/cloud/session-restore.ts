import { pause } from '../pause'
import { useAuthStore } from './auth-store'
import { readHostSession } from './host-session'
import { runBeforeSignIn } from './session-steps'
import { readSessionToken, sessionSignal, writeSessionToken } from './session-token'

type Answer = Awaited<ReturnType<typeof readHostSession>>

/** How long the first paint waits for the service process, and how long a late answer still counts. */
const BOOT_WAIT_MS = 1000
const LATE_WAIT_MS = 7000

/**
 * Restores the session from the service process's copy when the page's own storage has lost it.
 * Returns whether that happened before the first paint; a later answer is applied in the background.
 */
export async function restoreAuthSessionFromHost(): Promise<boolean> {
  if (readSessionToken()) return false
  const session = sessionSignal()
  const finish = (answer: Answer): boolean => {
    // If the user has signed in or out meanwhile, the copy no longer counts.
    const applied = !session.aborted && apply(answer)
    useAuthStore.setState({ authRestoring: false })
    return applied
  }

  useAuthStore.setState({ authRestoring: true })
  const answer = readHostSession().catch(() => undefined)
  const inTime = await Promise.race([answer.then(value => ({ value })), pause(BOOT_WAIT_MS)])
  if (inTime) return finish(inTime.value)
  void Promise.race([answer, pause(LATE_WAIT_MS)]).then(finish)
  return false
}

function apply(answer: Answer): boolean {
  const token = answer?.token?.trim()
  if (!token) return false
  const user = answer?.user ?? null
  runBeforeSignIn(user)
  try {
    writeSessionToken(token)
  } catch {
    return false // a full or forbidden storage: without the token there is no session
  }
  useAuthStore.setState({ user, isLoggedIn: true, accessToken: token })
  console.info('[Auth] 已从主进程恢复登录态')
  return true
}
