import { askRoute, callRoute } from '../host/host-api'
import { fieldsOf, text, type Read } from '../read-record'

/** The signed-in user as the pages know them. */
export interface SignedInUser {
  email: string
  name: string
  /** The cloud's id, known once the profile has been fetched. */
  userId?: string
  mobile?: string
  avatar?: string
}

const readFields = fieldsOf<SignedInUser>({
  email: text,
  name: text,
  userId: text,
  mobile: text,
  avatar: text,
})
/** Reads the user of a stored session. */
export const readSignedInUser: Read<SignedInUser> = value => {
  const user = readFields(value)
  return user && { email: '', name: '', ...user }
}

/** The service process keeps a copy of the session, for a page whose own storage was lost. */
interface HostSession {
  token: string
  user: SignedInUser
}
const readSession = fieldsOf<HostSession>({ token: text, user: readSignedInUser })

/** The session that the service process has, as far as we know. */
let saved = ''

/** Writes run one after another, so that a slow deletion can't remove the next user's session. */
let writing: Promise<unknown> = Promise.resolve()
const write = (change: () => Promise<unknown>) => {
  writing = writing.then(change).catch((error: unknown) => {
    saved = ''
    console.warn('[Auth] The service process did not take the session:', error)
  })
}

export function saveHostSession(token: string, user: SignedInUser): void {
  const session = JSON.stringify({ token, user })
  if (session === saved) return
  saved = session
  write(() => callRoute('PUT /api/auth/session', { body: { token, user } }))
}
export function deleteHostSession(): void {
  saved = ''
  write(() => callRoute('DELETE /api/auth/session'))
}
export const readHostSession = async (): Promise<Partial<HostSession> | undefined> =>
  readSession(await askRoute('GET /api/auth/session'))
