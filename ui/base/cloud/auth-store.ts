import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { toast } from '../chrome/toast'
import { getTranslator } from '../i18n/i18n'
import { pageStorage } from '../page-storage'
import { fieldsOf, flag, text } from '../read-record'
import defaultAvatar from '../pictures/avatar.svg?inline'
import { askUntilAnswered } from './ask-again'
import { whenTokenRefused } from './cloud'
import { isNetworkFailure } from './request-failures'
import { deleteHostSession, readSignedInUser, saveHostSession, type SignedInUser } from './host-session'
import { runAccountDeleted, runBeforeSignIn, runSignedOut, runUserKnown } from './session-steps'
import { readSessionToken, removeSessionToken, writeSessionToken } from './session-token'
import { sharedInSession } from './shared-in-session'
import { userService, type UserProfile } from './user-service'

interface AuthState {
  user: SignedInUser | null
  isLoggedIn: boolean
  accessToken: string | null
  /** True while the page waits for the service process's copy of the session. */
  authRestoring: boolean
  /** The deletion of the account was requested. If its answer gets lost, a refused token shows that it succeeded. */
  deletionAsked: boolean
  login: (user: SignedInUser, token: string) => void
  /** Signs out at once; the promise settles when the cloud has been told too. */
  logout: (options?: { skipServerLogout?: boolean }) => Promise<void>
  /** Loads the profile, trying again while the network fails. Never rejects. */
  fetchUserInfo: () => Promise<void>
  /** Rejects when the cloud refuses. After a deletion the user stays signed in for now, to read the result. */
  deleteAccount: (proof: { code: string; emailTicket: string }) => Promise<void>
  setAvatar: (avatar: string) => void
  setUsername: (name: string) => void
}

const readKept = fieldsOf<Pick<AuthState, keyof typeof signedOut>>({
  user: readSignedInUser,
  isLoggedIn: flag,
  accessToken: text,
  deletionAsked: flag,
})

const signedOut = { user: null, isLoggedIn: false, accessToken: null, deletionAsked: false }

export const useAuthStore = create<AuthState>()(
  persist(
    (set, get) => {
      const changeUser = (part: Partial<SignedInUser>) =>
        set(({ user }) => (user ? { user: { ...user, ...part } } : {}))

      function endSession(): void {
        removeSessionToken()
        set(signedOut)
        useAuthStore.persist.clearStorage()
        deleteHostSession()
        runSignedOut()
      }

      const loadProfile = sharedInSession(async ({ signal }) => {
        const ask = () => userService.getUserInfo({ signal, showError: false })
        const user = toUser(await askUntilAnswered(ask, signal), get().user)
        set({ user, deletionAsked: false })
        saveHostSession(readSessionToken(), user)
        runUserKnown(user.userId?.trim() || undefined)
      })

      return {
        ...signedOut,
        authRestoring: false,

        login(user, token) {
          runBeforeSignIn()
          writeSessionToken(token)
          set({ user, isLoggedIn: true, accessToken: token })
          saveHostSession(token, user)
          const userId = user.userId?.trim()
          if (userId) runUserKnown(userId)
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
          await loadProfile().catch(error => console.warn('[Auth] Failed to fetch user info:', error))
        },

        async deleteAccount(proof) {
          const account = get().user
          set({ deletionAsked: true })
          try {
            await userService.deleteAccount(proof)
          } catch (error) {
            if (isNetworkFailure(error)) void get().fetchUserInfo()
            else set({ deletionAsked: false })
            throw error
          }
          runAccountDeleted(account)
        },

        setAvatar: avatar => changeUser({ avatar }),
        setUsername: name => changeUser({ name }),
      }
    },
    {
      name: 'ternwick-auth',
      storage: pageStorage(),
      partialize: ({ user, isLoggedIn, accessToken, deletionAsked }) => ({
        user,
        isLoggedIn,
        accessToken,
        deletionAsked,
      }),
      merge: (kept, state) => ({ ...state, ...readKept(kept) }),
    },
  ),
)

function toUser(profile: UserProfile, known: SignedInUser | null): SignedInUser {
  const { email = known?.email ?? '', username, userId, mobile, avatarUrl } = profile
  return {
    email,
    name: username || (email.split('@')[0] ?? ''),
    userId,
    mobile,
    avatar: avatarUrl?.trim() || defaultAvatar,
  }
}

/**
 * Ends the session whose token the cloud has refused, without a message.
 * If the token is that of an earlier session, nothing happens.
 */
export function handleAuthExpired(sentToken: string): void {
  if (!useAuthStore.getState().isLoggedIn || sentToken !== readSessionToken()) return
  console.info('[Auth] Handling 401 auth error, clearing local state...')
  endRefusedSession()
}
whenTokenRefused(handleAuthExpired)

/** Ends the session that the meeting service calls expired (business code 2001), and tells the user. */
export function handleSessionExpiredBizCode(message: string | undefined, sentToken: string): void {
  const { accessToken, isLoggedIn } = useAuthStore.getState()
  if (!isLoggedIn || sentToken !== (accessToken ?? '')) return
  toast.error(message?.trim() || getTranslator()('devices.ipc.httpBizError.2001'))
  endRefusedSession()
}

function endRefusedSession(): void {
  const { user, deletionAsked, logout } = useAuthStore.getState()
  if (deletionAsked) runAccountDeleted(user)
  void logout({ skipServerLogout: true })
}
