import { renewableSignal } from '../renewable-signal'
import type { CloudPostOptions } from './cloud'
import { askForTexts, callUserService } from './user-service'

/** What the user wants to do when a captcha or a code by mail is requested. */
export const CaptchaEntrance = {
  REGISTER: 'register',
  LOGIN: 'login',
  FORGET_PASSWORD: 'forget_password',
  DELETE_USER: 'delete_user',
} as const
export type CaptchaEntrance = (typeof CaptchaEntrance)[keyof typeof CaptchaEntrance]

type Params = Record<string, unknown>

const call = (operation: string, params: Params) => callUserService(`public/${operation}`, params)

const attempts = renewableSignal()
/** Only the latest attempt to sign in counts: it aborts the earlier ones. */
export const beginSignIn = (): AbortSignal => attempts.renew()
const signIn = (operation: string, params: Params, options?: CloudPostOptions) =>
  askForTexts(['accessToken'], `public/${operation}`, params, { ...options, signal: beginSignIn() })

/** Requests for users who aren't signed in. */
export const authApi = {
  generateCaptcha: (entrance: CaptchaEntrance) =>
    askForTexts(['imageData', 'imageTicket'], 'public/captcha/generate', { entrance }),
  /** `code` is what was read from the captcha's picture. */
  sendEmailCode: (params: { entrance: CaptchaEntrance; email: string; imageTicket: string; code: string }) =>
    askForTexts(['emailTicket'], 'public/email/send', params),
  /** The caller tells the user what went wrong. */
  registerByEmail: (params: { email: string; password: string; code: string; emailTicket: string }) =>
    signIn('email/register', params, { showError: false }),
  loginByEmailCode: (params: { email: string; emailTicket: string; code: string }) =>
    signIn('email/codelogin', params),
  loginByEmailPassword: (params: { email: string; password: string }, options?: CloudPostOptions) =>
    signIn('email/passwordlogin', params, options),

  // The cloud offers these, too; no page calls them. A password is reset by `userService`.
  resetPasswordByEmail: (params: Params) => call('email/resetpassword', params),
  submitNewPassword: (params: Params) => call('reset/password', params),
  sendSmsCode: (params: Params) => call('sms/send', params),
  registerByMobile: (params: Params) => call('mobile/register', params),
  loginByMobilePassword: (params: Params) => call('mobile/passwordlogin', params),
  loginBySmsCode: (params: Params) => call('mobile/codelogin', params),
  resetPasswordBySms: (params: Params) => call('mobile/resetpassword', params),
}
