/*
 * Handles sign-up, sign-in, profiles and account deletion for the cloud, all in memory. A solved
 * captcha leads to a mailed code, and that code is then spent on registering, signing in,
 * resetting a password or deleting the account. The steps are tied together by random tickets,
 * which the caller sends back and which serve as keys in the maps of `state.accounts`. A step that
 * fails throws a `Refusal`, so nothing after it in the handler runs.
 */
import { randomInt, randomUUID } from 'node:crypto'
import { avatarUrls, captchaPicture, sendAvatar } from './pictures'
import { Refusal, signedIn, text, type Call, type Capability } from './capability'

export interface Account {
  userId: string
  email: string
  password: string
  username: string
  mobile: string
  avatarUrl: string
}

interface SentCode {
  email: string
  entrance: string
  code: string
  ticket: string
}

export interface AccountState {
  /** By e-mail address. */
  accounts: Map<string, Account>
  /** E-mail address by access token. */
  sessions: Map<string, string>
  /** The letters in each captcha picture, by the picture's ticket. */
  captchas: Map<string, string>
  /**
   * Kept apart from `captchas` so that the control `GET captcha` can tell a test the answer
   * without a ticket.
   */
  lastCaptcha: string
  /** Codes that were sent and not used yet, by ticket. */
  codes: Map<string, SentCode>
  /**
   * Stays after the code has been used, since `useCode` deletes from `codes` alone. The control
   * `GET mail` reads it.
   */
  lastMail: SentCode | undefined
  /** E-mail address by the ticket that allows a new password. */
  resets: Map<string, string>
}

export const SAMPLE_ACCOUNT = { email: 'mira@kelvane.test', password: 'Welcome1!' }

export const freshAccounts = (): AccountState => ({
  accounts: new Map([[SAMPLE_ACCOUNT.email, newAccount({ ...SAMPLE_ACCOUNT, username: 'Mira' })]]),
  sessions: new Map(),
  captchas: new Map(),
  lastCaptcha: '',
  codes: new Map(),
  lastMail: undefined,
  resets: new Map(),
})

/**
 * The spread comes last so that known values replace the blanks: the sample account gets 'Mira'
 * instead of an empty username.
 */
const newAccount = (known: Pick<Account, 'email' | 'password'> & Partial<Account>): Account => ({
  userId: randomUUID(),
  username: '',
  mobile: '',
  avatarUrl: '',
  ...known,
})

/** Letters and digits that can't be mistaken for one another in a distorted picture. */
const CAPTCHA_SIGNS = 'ACDEFHKMNPRTUVWXY34679'
const CAPTCHA_LENGTH = 4

function newCaptcha({ state }: Call) {
  const answer = Array.from(
    { length: CAPTCHA_LENGTH },
    () => CAPTCHA_SIGNS[randomInt(CAPTCHA_SIGNS.length)],
  ).join('')
  const imageTicket = randomUUID()
  state.accounts.captchas.set(imageTicket, answer)
  state.accounts.lastCaptcha = answer
  return { imageData: captchaPicture(answer), imageTicket }
}

/** A picture can be tried once, right or wrong. */
function checkCaptcha({ state, params }: Call): void {
  const ticket = text(params.imageTicket)
  const answer = state.accounts.captchas.get(ticket)
  // Must come before the comparison, because the throw below would skip it and leave the ticket
  // open for another try.
  state.accounts.captchas.delete(ticket)
  // `CAPTCHA_SIGNS` has capitals and digits only, so 'ac34' typed for 'AC34' passes. An unknown
  // ticket finds no answer and is refused in the same way.
  if (!answer || answer !== text(params.code).toUpperCase()) throw new Refusal(10003, 'Invalid captcha')
}

/**
 * Registering needs an address without an account, any other entrance one that has an account. The
 * entrance is stored with the code, and `useCode` later compares it with the name its caller
 * expects, such as 'login'.
 */
function sendCode(call: Call, email: string) {
  const entrance = text(call.params.entrance)
  const known = call.state.accounts.accounts.has(email)
  if (entrance === 'register' && known) throw new Refusal(10002, 'Email already exists')
  if (entrance !== 'register' && !known) throw new Refusal(10007, 'Email not found')
  // The upper bound of `randomInt` is exclusive, so codes run from 1000 to 9999 and have four
  // digits without a leading zero.
  const sent = { email, entrance, code: String(randomInt(1000, 10_000)), ticket: randomUUID() }
  call.state.accounts.codes.set(sent.ticket, sent)
  call.state.accounts.lastMail = sent
  console.info(`[mail] to ${email}: your code is ${sent.code}`)
  return { emailTicket: sent.ticket }
}

/** A code counts once, and only for the address and the purpose it was sent for. */
function useCode({ state, params }: Call, entrance: string, email: string): void {
  const sent = state.accounts.codes.get(text(params.emailTicket))
  // The comparison is strict and `sent.code` is a string: the number 1234 in the parameters
  // doesn't match '1234'.
  if (!sent || sent.code !== params.code || sent.entrance !== entrance)
    throw new Refusal(10005, 'Invalid verification code')
  if (sent.email !== email) throw new Refusal(10014, 'Email does not match')
  // Reached after all checks have passed, so a mistyped code can be corrected with the same
  // ticket, unlike a captcha.
  state.accounts.codes.delete(sent.ticket)
}

/**
 * Adds a token and leaves earlier ones alone, so an address can be signed in several times at
 * once.
 */
function newSession({ state }: Call, email: string) {
  const accessToken = randomUUID()
  state.accounts.sessions.set(accessToken, email)
  return { accessToken }
}

/**
 * Deleting the current entry while looping over a Map is well defined; the remaining entries are
 * still visited.
 */
function endSessions({ state }: Call, email: string): void {
  for (const [token, owner] of state.accounts.sessions)
    if (owner === email) state.accounts.sessions.delete(token)
}

/**
 * Returns the stored object, not a copy: `reset/password` changes the account by assigning to the
 * result.
 */
function accountOf({ state }: Call, email: string): Account {
  const account = state.accounts.accounts.get(email)
  if (!account) throw new Refusal(10007, 'Email not found')
  return account
}

const emailOf = ({ params }: Call) => text(params.email).toLowerCase()

export const accounts: Capability = {
  operations: {
    'userservice/public/captcha/generate': newCaptcha,
    'userservice/public/email/send'(call) {
      checkCaptcha(call)
      return sendCode(call, emailOf(call))
    },
    'userservice/public/email/send-with-auth'(call) {
      // Comes first so that a caller who isn't signed in is refused before the captcha is used up.
      // The address is the account's own, not one from the parameters.
      const { email } = signedIn(call)
      checkCaptcha(call)
      return sendCode(call, email)
    },
    'userservice/public/email/register'(call) {
      const email = emailOf(call)
      useCode(call, 'register', email)
      call.state.accounts.accounts.set(email, newAccount({ email, password: text(call.params.password) }))
      return newSession(call, email)
    },
    'userservice/public/email/passwordlogin'(call) {
      const { email, password } = accountOf(call, emailOf(call))
      if (password !== call.params.password) throw new Refusal(10008, 'Incorrect password')
      return newSession(call, email)
    },
    'userservice/public/email/codelogin'(call) {
      const { email } = accountOf(call, emailOf(call))
      useCode(call, 'login', email)
      return newSession(call, email)
    },
    'userservice/public/email/resetpassword'(call) {
      const { email } = accountOf(call, emailOf(call))
      useCode(call, 'forget_password', email)
      // The mailed code is exchanged for a second ticket, with which `reset/password` finds the
      // address without asking for the code again.
      const resetTicket = randomUUID()
      call.state.accounts.resets.set(resetTicket, email)
      return { resetTicket }
    },
    'userservice/public/reset/password'(call) {
      const ticket = text(call.params.resetTicket)
      const email = call.state.accounts.resets.get(ticket)
      if (!email) throw new Refusal(10013, 'Password reset link is invalid or expired')
      call.state.accounts.resets.delete(ticket)
      accountOf(call, email).password = text(call.params.password)
      // Tokens issued under the old password stop working, on every device.
      endSessions(call, email)
      return {}
    },
    'userservice/user/info'(call) {
      // Takes the password out, so the answer holds the other fields alone.
      const { password: _, ...profile } = signedIn(call)
      return profile
    },
    'userservice/user/update'(call) {
      const account = signedIn(call)
      account.username = text(call.params.username)
      return { username: account.username }
    },
    'userservice/user/avatar/list'(call) {
      signedIn(call)
      return { avatars: avatarUrls(call.origin).map(url => ({ url })) }
    },
    'userservice/user/avatar/update'(call) {
      signedIn(call).avatarUrl = text(call.params.avatarUrl)
      return {}
    },
    'userservice/user/logout'(call) {
      // Needs no valid session: deleting an unknown token does nothing, so signing out twice
      // succeeds.
      call.state.accounts.sessions.delete(text(call.headers['access-token']))
      return {}
    },
    'userservice/user/delete'(call) {
      const { email } = signedIn(call)
      useCode(call, 'delete_user', email)
      // Sessions are stored apart from accounts, so they must be removed as well, or tokens would
      // remain for an address without an account.
      endSessions(call, email)
      call.state.accounts.accounts.delete(email)
      return {}
    },
  },
  content: { 'GET /avatars/:name': sendAvatar },
}
