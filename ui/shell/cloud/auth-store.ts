import { toast } from 'sonner'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { getTranslator } from '../i18n/i18n'
import defaultAvatar from '../pictures/avatar.svg?inline'
import { isNetworkFailure, whenTokenRefused } from './cloud'
import { useDeviceStore } from './device-store'
import { clearSessionDeviceTokens } from './device-tokens'
import { deleteHostSession, saveHostSession, type SignedInUser } from './host-session'
import { runBeforeSignIn, runSignedOut, runUserKnown } from './session-steps'
import { readSessionToken, removeSessionToken, sessionNumber, writeSessionToken } from './session-token'
import { userService, type UserProfile } from './user-service'

const PROFILE_ATTEMPTS = 2
const PROFILE_RETRY_MS = 600

interface AuthState {
  user: SignedInUser | null
  isLoggedIn: boolean
  accessToken: string | null
  /** The start still waits for the session that the service process may hold. */
  authRestoring: boolean
  login: (user: SignedInUser, token: string) => void
  /** Signed out at once; settles when the cloud has been told too. */
  logout: (options?: { skipServerLogout?: boolean }) => Promise<void>
  /** Loads the profile. Never fails; callers at the same time share one run. */
  fetchUserInfo: () => Promise<void>
  setAvatar: (avatar: string) => void
  setUsername: (name: string) => void
}

const signedOut = { user: null, isLoggedIn: false, accessToken: null }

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
        clearSessionDeviceTokens()
        const devices = useDeviceStore.getState()
        devices.setDevices([])
        devices.setLiveUsbSn(null)
        devices.clearBoundList()
        runSignedOut()
      }

      async function loadProfile(): Promise<void> {
        const session = sessionNumber()
        const profile = await fetchProfile()
        // Signed out meanwhile, perhaps in again as somebody else: this profile is nobody's any more.
        if (!profile || session !== sessionNumber()) return
        const user = toUser(profile)
        set({ user })
        saveHostSession(readSessionToken(), user)
        runUserKnown(user.userId?.trim() || undefined)
      }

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
            await userService.logout({ skipBusinessErrorCheck: true, headers: { 'access-token': token } })
          } catch (error) {
            console.warn('[Auth] Logout API call failed:', error)
          }
        },

        async fetchUserInfo() {
          if (!get().isLoggedIn) return
          if (!readSessionToken()) return endSession()
          const session = sessionNumber()
          if (profileLoad?.session !== session) profileLoad = { session, done: loadProfile() }
          const load = profileLoad
          await load.done
          if (profileLoad === load) profileLoad = undefined
        },

        setAvatar: avatar => changeUser({ avatar }),
        setUsername: name => changeUser({ name }),
      }
    },
    {
      name: 'ternwick-auth',
      partialize: ({ user, isLoggedIn, accessToken }) => ({ user, isLoggedIn, accessToken }),
    },
  ),
)

/** The running load of the profile, and the session it belongs to. */
let profileLoad: { session: number; done: Promise<void> } | undefined

/** Nothing when it can't be had: a session isn't ended by a bad network. */
async function fetchProfile(): Promise<UserProfile | undefined> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await userService.getUserInfo()
    } catch (error) {
      if (attempt === PROFILE_ATTEMPTS || !isNetworkFailure(error)) {
        console.warn('[Auth] Failed to fetch user info:', error)
        return undefined
      }
      console.warn('[Auth] fetchUserInfo: retry after transient error')
      await new Promise(resolve => setTimeout(resolve, PROFILE_RETRY_MS))
    }
  }
}

function toUser({ email = '', username, userId, mobile, avatarUrl }: UserProfile): SignedInUser {
  return {
    email,
    name: username || (email.split('@')[0] ?? ''),
    userId,
    mobile,
    avatar: avatarUrl?.trim() || defaultAvatar,
  }
}

/**
 * The cloud refused a token: the session ends here, without a word.
 * Late answers to an earlier session's requests end nothing.
 */
export function handleAuthExpired(sentToken: string): void {
  const { isLoggedIn, logout } = useAuthStore.getState()
  if (!isLoggedIn || sentToken !== readSessionToken()) return
  console.info('[Auth] Handling 401 auth error, clearing local state...')
  void logout({ skipServerLogout: true })
}
whenTokenRefused(handleAuthExpired)

/** The meeting service's way to say the same (business code 2001); the user reads why. */
export function handleSessionExpiredBizCode(message: string | undefined, sentToken: string): void {
  const { accessToken, isLoggedIn, logout } = useAuthStore.getState()
  if (!isLoggedIn || sentToken !== (accessToken ?? '')) return
  toast.error(message?.trim() || getTranslator()('devices.ipc.httpBizError.2001'))
  void logout({ skipServerLogout: true })
}
