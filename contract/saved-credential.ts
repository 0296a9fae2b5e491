/** What the quick sign-in signs in with. */
export interface SavedCredential {
  email: string
  password: string
}
