import { hostApiFetch } from '../host/host-api'

/** The signed-in user as the pages know them. */
export interface SignedInUser {
  email: string
  name: string
  /** The cloud's id, known once the profile has been fetched. */
  userId?: string
  mobile?: string
  avatar?: string
}

/** The service process keeps a copy of the session, for a page whose own storage was lost. */
export interface HostSession {
  token?: string | null
  user?: Partial<SignedInUser> | null
}

const ROUTE = '/api/auth/session'

/** One after another: a slow deletion must not overtake the next user's session. */
let writing: Promise<unknown> = Promise.resolve()
const write = (options: { method: string; body?: string }) => {
  writing = writing
    .then(() => hostApiFetch(ROUTE, options))
    .catch((error: unknown) => console.warn('[Auth] The service process did not take the session:', error))
}

export const saveHostSession = (token: string, user: SignedInUser): void =>
  write({ method: 'PUT', body: JSON.stringify({ token, user }) })
export const deleteHostSession = (): void => write({ method: 'DELETE' })
export const readHostSession = (): Promise<HostSession | undefined> => hostApiFetch(ROUTE)
