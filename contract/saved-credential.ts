/** The e-mail address and password that the quick sign-in uses. */
export interface SavedCredential {
  email: string
  password: string
}
