import type { StateStorage } from 'zustand/middleware'
import { fieldsOf, mapOf, text } from '../read-record'
import { useAuthStore } from './auth-store'
import type { SignedInUser } from './host-session'
import { addSessionSteps } from './session-steps'

/**
 * What a user has begun in this window, such as a half-written question. It outlives a reload and the end of the
 * session, which comes without warning when a login expires. It goes when somebody else signs in, and with its account.
 * This file is loaded with the window: the pages whose records lie here may never have been opened in it.
 */
interface Own {
  /** The address of the user who is signed in or, after a sign-out, of the last one. Empty if there was none. */
  owner: string
  records: Record<string, string>
}

const KEY = 'ternwick-own-records'
const readOwn = fieldsOf<Own>({ owner: text, records: mapOf(text) })

/** Users type their address in other letter case from time to time. */
const ownerOf = (user: SignedInUser | null) => user?.email.toLowerCase() ?? ''

let own = keptOwn()

function keptOwn(): Own {
  const { user } = useAuthStore.getState()
  try {
    const { owner = '', records = {} } = readOwn(JSON.parse(sessionStorage.getItem(KEY) ?? '{}')) ?? {}
    if (!user || ownerOf(user) === owner) return { owner, records }
  } catch {
    // damaged
  }
  sessionStorage.removeItem(KEY)
  return { owner: ownerOf(user), records: {} }
}

/** The same before and after a pause, unless somebody else has signed in meanwhile. */
export const ownerOfRecords = (): string => own.owner

const forgetters: (() => void)[] = []
/** `forget` is called when the records are gone: a store may still hold what it has read from them. */
export const whenOwnRecordsGo = (forget: () => void): void => void forgetters.push(forget)

function beginAnew(owner: string): void {
  own = { owner, records: {} }
  sessionStorage.removeItem(KEY)
  for (const forget of forgetters) forget()
}

addSessionSteps({
  beforeSignIn(user) {
    if (ownerOf(user) !== own.owner) beginAnew(ownerOf(user))
  },
  accountDeleted(account) {
    // Somebody else may have signed in since the deletion was asked for.
    if (ownerOf(account) === own.owner) beginAnew(own.owner)
  },
})

/** While nobody is signed in, the stores can read and write the last user's records: no page shows them. */
export const ownRecords = {
  getItem: name => own.records[name] ?? null,
  setItem(name, value) {
    if (own.records[name] !== value) change({ ...own.records, [name]: value })
  },
  removeItem(name) {
    const { [name]: _removed, ...others } = own.records
    change(others)
  },
} satisfies StateStorage

function change(records: Own['records']): void {
  own = { ...own, records }
  try {
    sessionStorage.setItem(KEY, JSON.stringify(own))
  } catch {
    // The storage is full. The work goes on; a reload of the window may forget what was written.
  }
}
