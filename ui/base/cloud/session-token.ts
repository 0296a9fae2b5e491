import { storeInPage } from '../page-storage'
import { renewableSignal } from '../renewable-signal'

/** The sign-in token as plain text in the page's storage, where the cloud clients read it at each request. */
const KEY = 'token'

const session = renewableSignal()
/** Aborted by the next sign-in or sign-out, to end whatever was begun for the present user. */
export const sessionSignal = session.current

export const readSessionToken = (): string => localStorage.getItem(KEY) ?? ''

export function writeSessionToken(token: string): void {
  storeInPage(KEY, token)
  session.renew()
}

export function removeSessionToken(): void {
  localStorage.removeItem(KEY)
  session.renew()
}
