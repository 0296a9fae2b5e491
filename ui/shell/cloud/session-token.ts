/** The sign-in token as plain text in the page's storage, where the cloud clients read it at each request. */
const KEY = 'token'

let session = 0
/** Another number after each sign-in and sign-out: what was begun under an earlier one is no longer wanted. */
export const sessionNumber = (): number => session

export const readSessionToken = (): string => localStorage.getItem(KEY) ?? ''

export function writeSessionToken(token: string): void {
  localStorage.setItem(KEY, token)
  session++
}

export function removeSessionToken(): void {
  localStorage.removeItem(KEY)
  session++
}
