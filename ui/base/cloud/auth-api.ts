import { renewableSignal } from '../renewable-signal'
import { askForTexts, callUserService } from './user-service'

/** What a picture check or a code by mail is for. */
export const CaptchaEntrance = {
  REGISTER: 'register',
  LOGIN: 'login',
  FORGET_PASSWORD: 'forget_password',
  DELETE_USER: 'delete_user',
} as const
export type CaptchaEntrance = (typeof CaptchaEntrance)[keyof typeof CaptchaEntrance]

type Params = Record<string, unknown>

const call = (operation: string, params: Params) => callUserService(`public/${operation}`, params)

const newest = renewableSignal()
/** Of several requests to be let in only the last one counts, however fast the others are. */
const signIn = (operation: string, params: Params) =>
  askForTexts(['accessToken'], `public/${operation}`, params, { signal: newest.renew() })

/** What somebody can do who isn't signed in. */
export const authApi = {
  generateCaptcha: (entrance: CaptchaEntrance) =>
    askForTexts(['imageData', 'imageTicket'], 'public/captcha/generate', { entrance }),
  /** `code` is what was read from the captcha's picture. */
  sendEmailCode: (params: { entrance: CaptchaEntrance; email: string; imageTicket: string; code: string }) =>
    askForTexts(['emailTicket'], 'public/email/send', params),
  registerByEmail: (params: { email: string; password: string; code: string; emailTicket: string }) =>
    signIn('email/register', params),
  loginByEmailCode: (params: { email: string; emailTicket: string; code: string }) =>
    signIn('email/codelogin', params),
  loginByEmailPassword: (params: { email: string; password: string }) =>
    signIn('email/passwordlogin', params),
  resetPasswordByEmail: (params: Params) => call('email/resetpassword', params),
  submitNewPassword: (params: Params) => call('reset/password', params),
  sendSmsCode: (params: Params) => call('sms/send', params),
  registerByMobile: (params: Params) => call('mobile/register', params),
  loginByMobilePassword: (params: Params) => call('mobile/passwordlogin', params),
  loginBySmsCode: (params: Params) => call('mobile/codelogin', params),
  resetPasswordBySms: (params: Params) => call('mobile/resetpassword', params),
}
