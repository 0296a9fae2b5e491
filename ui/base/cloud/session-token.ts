import { storeInPage } from '../page-storage'
import { renewableSignal } from '../renewable-signal'

/** The sign-in token as plain text in the page's storage, where the cloud clients read it at each request. */
const KEY = 'token'

const session = renewableSignal()
/** Aborted by the next sign-in or sign-out, to end whatever was begun for the present user. */
export const sessionSignal = session.current

/**
 * There from "Sign Out" until the session has ended, which may have to wait for a meeting. If the application is quit
 * meanwhile, the next start ends the session: what a page writes while it goes can be lost.
 */
const SIGN_OUT_DUE_KEY = 'ternwick-sign-out-due'
export const isSignOutDue = (): boolean => localStorage.getItem(SIGN_OUT_DUE_KEY) !== null
export const noteSignOut = (): void => storeInPage(SIGN_OUT_DUE_KEY, '1')
export const forgetSignOut = (): void => localStorage.removeItem(SIGN_OUT_DUE_KEY)

export const readSessionToken = (): string => localStorage.getItem(KEY) ?? ''

export function writeSessionToken(token: string): void {
  forgetSignOut()
  storeInPage(KEY, token)
  session.renew()
}

export function removeSessionToken(): void {
  localStorage.removeItem(KEY)
  session.renew()
}
