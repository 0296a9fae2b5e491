import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { toast } from '../chrome/toast'
import { getTranslator, i18n } from '../i18n/i18n'
import { pageStorage } from '../page-storage'
import { pause } from '../pause'
import { fieldsOf, flag, text } from '../read-record'
import defaultAvatar from '../pictures/avatar.svg?inline'
import {
  afterProfile,
  afterRequest,
  afterTokenRefusal,
  askedAt,
  DELETION_TIMEOUT_MS,
  NO_DELETION,
  restoredDeletion,
  storedDeletion,
  type AccountDeletion,
  type RequestOutcome,
} from './account-deletion'
import { askUntilAnswered } from './ask-again'
import { isRefusal, isTokenRefusal, whenTokenRefused } from './cloud'
import { deleteHostSession, readSignedInUser, saveHostSession, type SignedInUser } from './host-session'
import { isRecording, runAccountDeleted, runBeforeSignIn, runSignedOut } from './session-steps'
import {
  forgetSignOut,
  readSessionToken,
  removeSessionToken,
  sessionSignal,
  writeSessionToken,
} from './session-token'
import { sharedInSession } from './shared-in-session'
import { DELETE_ACCOUNT, userService, type UserProfile } from './user-service'

interface AuthState {
  user: SignedInUser | null
  isLoggedIn: boolean
  accessToken: string | null
  /** True while the page waits for the service process's copy of the session. */
  authRestoring: boolean
  /** Outlives the sign-out and a reload of the page. */
  deletion: AccountDeletion
  login: (user: SignedInUser, token: string) => void
  /** Signs out at once; the promise settles when the cloud has been told too. */
  logout: (options?: { skipServerLogout?: boolean }) => Promise<void>
  /** Loads the profile, trying again while the network fails. Never rejects. If it has no id, that is found later. */
  fetchUserInfo: () => Promise<void>
  /**
   * Rejects when the cloud refuses. After a deletion the user stays signed in to read the result.
   * `cancelled` stops it as long as the cloud hasn't been asked for the deletion.
   */
  deleteAccount: (proof: { code: string; emailTicket: string }, cancelled?: AbortSignal) => Promise<void>
  setAvatar: (avatar: string) => void
  setUsername: (name: string) => void
}

const readKept = fieldsOf<Pick<AuthState, keyof typeof signedOut>>({
  user: readSignedInUser,
  isLoggedIn: flag,
  accessToken: text,
})

const signedOut = { user: null, isLoggedIn: false, accessToken: null }

const PROFILE_PAUSE_MS = 5000

/** Tells why the user has to sign in again. */
export const EXPIRED_TOAST = 'session-expired'

/** In session storage; "1" while the user has to be told that the account is gone. */
const DEREGISTERED_FLAG_KEY = 'ternwick-deregistered'

export const useAuthStore = create<AuthState>()(
  persist(
    (set, get) => {
      /** Messages for this user may still stand there. */
      let lastUser: SignedInUser | null = null

      const changeUser = (part: Partial<SignedInUser>) =>
        set(({ user }) => (user ? { user: { ...user, ...part } } : {}))

      function endSession(): void {
        lastUser = get().user ?? lastUser
        removeSessionToken()
        set(signedOut)
        useAuthStore.persist.clearStorage()
        deleteHostSession()
        // Last of all: if the page dies in between, the next start ends what is left of the session.
        forgetSignOut()
        runSignedOut()
      }

      const loadProfile = sharedInSession(async ({ signal }) => {
        const ask = () => userService.getUserInfo({ signal, showError: false })
        const user = toUser(await askUntilAnswered(ask, signal), get().user)
        const deletion = afterProfile(get().deletion, Date.now())
        set({ user, deletion })
        saveHostSession(readSessionToken(), user)
        if (deletion.is !== 'unanswered') return
        const timeLeft = deletion.at + DELETION_TIMEOUT_MS - Date.now()
        void pause(timeLeft, signal).then(get().fetchUserInfo, () => undefined)
      })

      const tryProfile = () =>
        loadProfile().catch(error => console.warn('[Auth] Failed to fetch user info:', error))

      /** The meetings wait for the user's id. The cloud may refuse the profile for a while, or leave the id out. */
      const learnUserId = sharedInSession(async ({ signal }) => {
        while (get().isLoggedIn && !get().user?.userId && !isLoginExpired()) {
          await pause(PROFILE_PAUSE_MS, signal)
          await tryProfile()
        }
      })

      /** Tells a session that had ended before a deletion from one that ends with it. */
      async function checkSession(signal: AbortSignal): Promise<void> {
        try {
          await userService.getUserInfo({ signal })
        } catch (error) {
          // An earlier deletion may have succeeded after all.
          if (isTokenRefusal(error) && !get().isLoggedIn && get().deletion.is !== 'done')
            toast.error(sessionExpiredText(), { id: EXPIRED_TOAST })
          throw error
        }
      }

      /** After a deletion without an answer, the profile is refused if the account is gone. */
      async function learnOutcome(session: AbortSignal, isRefused: boolean): Promise<void> {
        await get().fetchUserInfo()
        if (!isRefused || session.aborted) return
        set({ deletion: NO_DELETION })
        endRefusedSession(sessionExpiredText())
      }

      return {
        ...signedOut,
        authRestoring: false,
        deletion: NO_DELETION,

        login(user, token) {
          if (lastUser && lastUser.email.toLowerCase() !== user.email.toLowerCase()) toast.dismiss()
          runBeforeSignIn(user)
          writeSessionToken(token)
          set({ deletion: NO_DELETION, user, isLoggedIn: true, accessToken: token })
          saveHostSession(token, user)
        },

        async logout({ skipServerLogout = false } = {}) {
          const token = readSessionToken()
          const tellCloud = !skipServerLogout && get().isLoggedIn && token !== ''
          endSession()
          if (!tellCloud) return
          try {
            await userService.logout({
              skipBusinessErrorCheck: true,
              showError: false, // the next user may be signed in by then
              headers: { 'access-token': token },
            })
          } catch (error) {
            console.warn('[Auth] Logout API call failed:', error)
          }
        },

        async fetchUserInfo() {
          if (!get().isLoggedIn) return
          if (!readSessionToken()) return endSession()
          // A profile that can't be loaded doesn't end the session.
          await tryProfile()
          learnUserId().catch(() => undefined) // the session has ended
        },

        async deleteAccount(proof, cancelled) {
          const account = get().user
          const session = sessionSignal()
          await checkSession(cancelled ? AbortSignal.any([session, cancelled]) : session)
          const at = Date.now()
          const conclude = (outcome: RequestOutcome) =>
            set(({ deletion }) => ({ deletion: afterRequest(deletion, at, outcome) }))
          set({ deletion: askedAt(at) })
          try {
            await userService.deleteAccount(proof)
          } catch (error) {
            const isUnanswered = !session.aborted && !isRefusal(error)
            conclude(isUnanswered ? 'unanswered' : 'refused')
            // When an answer gets lost, the network layer may send the request again, and the second one is refused.
            if (isUnanswered) void learnOutcome(session, isTokenRefusal(error))
            throw error
          }
          runAccountDeleted(account)
          conclude('done')
        },

        setAvatar: avatar => changeUser({ avatar }),
        setUsername: name => changeUser({ name }),
      }
    },
    {
      name: 'ternwick-auth',
      storage: pageStorage(),
      partialize: ({ user, isLoggedIn, accessToken, deletion }) => ({
        user,
        isLoggedIn,
        accessToken,
        ...storedDeletion(deletion),
      }),
      merge: (kept, state) => ({
        ...state,
        ...readKept(kept),
        deletion: restoredDeletion(kept, sessionStorage.getItem(DEREGISTERED_FLAG_KEY) === '1'),
      }),
    },
  ),
)

useAuthStore.subscribe(({ deletion }, before) => {
  if (deletion === before.deletion) return
  if (deletion.is === 'done') sessionStorage.setItem(DEREGISTERED_FLAG_KEY, '1')
  else sessionStorage.removeItem(DEREGISTERED_FLAG_KEY)
})

function toUser(profile: UserProfile, known: SignedInUser | null): SignedInUser {
  const { email = known?.email ?? '', username, userId = known?.userId, mobile, avatarUrl } = profile
  return {
    email,
    name: username || (email.split('@')[0] ?? ''),
    userId,
    mobile,
    avatar: avatarUrl?.trim() || defaultAvatar,
  }
}

/**
 * Ends the session whose token the cloud has refused, without a message. If the token is that of an earlier session,
 * nothing happens. What a refused deletion means, `deleteAccount` finds out.
 */
export function handleAuthExpired(sentToken: string, operation?: unknown): void {
  if (sentToken !== readSessionToken() || operation === DELETE_ACCOUNT) return
  console.info('[Auth] Handling 401 auth error, clearing local state...')
  endRefusedSession()
}
whenTokenRefused(handleAuthExpired)

/** Ends the session that the meeting service calls expired (business code 2001), and tells the user. */
export function handleSessionExpiredBizCode(message: string | undefined, sentToken: string): void {
  if (sentToken !== (useAuthStore.getState().accessToken ?? '')) return
  endRefusedSession(message?.trim() || sessionExpiredText())
}

const sessionExpiredText = () => getTranslator()('devices.ipc.httpBizError.2001')

/** The session whose login has expired during a recording. It ends after that. */
let expired: AbortSignal | undefined
/** Whether the user knows that the login has expired, and will be signed out after the recording. */
export const isLoginExpired = (): boolean => expired === sessionSignal()

function waitForRecording(): void {
  expired = sessionSignal()
  tellExpiredLogin()
}

export const tellExpiredLogin = (): void =>
  void toast.warning(getTranslator()('devices.ipc.toastLoginExpired'), {
    id: EXPIRED_TOAST,
    duration: Infinity,
    closeButton: true,
  })
// The warning stays until the user closes it, in whatever language the pages are by then.
i18n.on('languageChanged', () => {
  if (isLoginExpired() && toast.getToasts().some(({ id }) => id === EXPIRED_TOAST)) tellExpiredLogin()
})

/** Called when a recording is over. Ends the session whose login has expired meanwhile, if it is still the present one. */
export function endExpiredSession(): void {
  if (!expired) return
  const isPresent = isLoginExpired()
  expired = undefined
  if (isPresent) endRefusedSession(sessionExpiredText())
  else toast.dismiss(EXPIRED_TOAST)
}

/** Tells the user that the account is gone, or shows `notice`. */
function endRefusedSession(notice?: string): void {
  const { user, isLoggedIn, deletion, logout } = useAuthStore.getState()
  // The user of a deleted account is reading that, and is signed out after it.
  if (!isLoggedIn || deletion.is === 'done') return
  const known = afterTokenRefusal(deletion, Date.now())
  if (known.is === 'done') runAccountDeleted(user)
  else if (isRecording()) return waitForRecording()
  else if (notice) toast.error(notice, { id: EXPIRED_TOAST })
  useAuthStore.setState({ deletion: known })
  void logout({ skipServerLogout: true })
}
