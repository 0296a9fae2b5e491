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

/**
 * There while a session has ended whose copy the service process may still have: it can't delete the copy when the
 * application is quit right after the sign-out, or the disk is full.
 */
const OUTDATED_COPY_KEY = 'ternwick-outdated-session'

export function saveHostSession(token: string, user: SignedInUser): void {
  const session = JSON.stringify({ token, user })
  if (session === saved) return
  saved = session
  write(async () => {
    await callRoute('PUT /api/auth/session', { body: { token, user } })
    localStorage.removeItem(OUTDATED_COPY_KEY)
  })
}
export function deleteHostSession(): void {
  saved = ''
  localStorage.setItem(OUTDATED_COPY_KEY, '1')
  write(async () => {
    await callRoute('DELETE /api/auth/session')
    localStorage.removeItem(OUTDATED_COPY_KEY)
  })
}
export async function readHostSession(): Promise<Partial<HostSession> | undefined> {
  if (localStorage.getItem(OUTDATED_COPY_KEY) === null)
    return readSession(await askRoute('GET /api/auth/session'))
  deleteHostSession()
  return undefined
}
