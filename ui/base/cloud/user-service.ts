import { fieldsOf, listOf, number, text } from '../read-record'
import { DELETION_TIMEOUT_MS } from './account-deletion'
import { callCloudService, unwrapCloudGatewayPayload, type CloudPostOptions } from './cloud'

const SERVICE = 'vaskos://halvik-userservice/api/'
export const DELETE_ACCOUNT = `${SERVICE}user/delete`

/** Calls an operation of the cloud's user service and answers its result. */
export async function callUserService(
  operation: string,
  params: Record<string, unknown> = {},
  options?: CloudPostOptions,
): Promise<unknown> {
  return unwrapCloudGatewayPayload(await callCloudService(SERVICE + operation, params, options))
}

/** Calls an operation and returns the named texts of its result; rejects when one of them is missing. */
export async function askForTexts<Name extends string>(
  names: Name[],
  ...call: Parameters<typeof callUserService>
): Promise<Record<Name, string>> {
  const result = (await callUserService(...call)) as Record<Name, unknown>
  const texts = names.map(name => [name, text(result[name])] as const)
  if (texts.some(([, value]) => value === undefined)) throw new Error('响应格式错误')
  return Object.fromEntries(texts) as Record<Name, string>
}

export interface UserProfile {
  email?: string
  username?: string
  userId?: string
  mobile?: string
  avatarUrl?: string
}

const readProfile = fieldsOf<UserProfile>({
  email: text,
  username: text,
  userId: text,
  mobile: text,
  avatarUrl: text,
})

const readAvatars = fieldsOf({ avatars: listOf(value => readAvatar(value)?.url) })
const readAvatar = fieldsOf({ url: text })
const readStatus = fieldsOf({ status: number })

/** What the signed-in user can do with the account. */
export const userService = {
  getUserInfo: async (options?: CloudPostOptions) =>
    readProfile(await callUserService('user/info', {}, options)) ?? {},
  /** The caller adds the ended session's token to the headers: it is no longer stored. */
  logout: async (options?: CloudPostOptions) => {
    await callCloudService(`${SERVICE}user/logout`, {}, options)
  },
  deleteAccount: async (params: { code: string; emailTicket: string }) => {
    const reply = await callCloudService(DELETE_ACCOUNT, params, { timeout: DELETION_TIMEOUT_MS })
    // Refusals have been thrown by now; a page or an empty record says nothing about the account.
    if (readStatus(reply)?.status === undefined) throw new Error('响应格式错误')
  },
  sendEmailCodeWithAuth: (params: { entrance: 'delete_user'; imageTicket: string; code: string }) =>
    askForTexts(['emailTicket'], 'public/email/send-with-auth', params),
  /** Offered by the cloud; no page calls it. */
  sendSmsCodeWithAuth: (params: Record<string, unknown>) =>
    callUserService('public/sms/send-with-auth', params),
  resetPasswordWithEmailCode: (params: { email: string; emailTicket: string; code: string }) =>
    askForTexts(['resetTicket'], 'public/email/resetpassword', params),
  /** The caller tells the user what went wrong. */
  resetPassword: (params: { resetTicket: string; password: string }, signal: AbortSignal) =>
    callUserService('public/reset/password', params, { signal, showError: false }),
  /** The addresses of the pictures that the user can choose from. */
  getAvatarList: async () => readAvatars(await callUserService('user/avatar/list'))?.avatars ?? [],
  updateAvatar: (params: { avatarUrl: string }) => callUserService('user/avatar/update', params),
  updateUserInfo: async (params: { userId: string; username: string }) =>
    readProfile(await callUserService('user/update', params)) ?? {},
}
