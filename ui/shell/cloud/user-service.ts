import { fieldsOf, text } from '../read-record'
import { callCloudService, unwrapCloudGatewayPayload, type CloudPostOptions } from './cloud'

const SERVICE = 'vaskos://halvik-userservice/api/'

/** Calls an operation of the cloud's user service and answers its result. */
export async function callUserService<P>(
  operation: string,
  params: Record<string, unknown> = {},
  options?: CloudPostOptions,
): Promise<P> {
  return unwrapCloudGatewayPayload(await callCloudService<P>(SERVICE + operation, params, options))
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

/** What the signed-in user can do with the account. */
export const userService = {
  getUserInfo: async (options?: CloudPostOptions) =>
    readProfile(await callUserService('user/info', {}, options)) ?? {},
  /** With the token of the session that ends, which may no longer be the stored one. */
  logout: async (options?: CloudPostOptions) => {
    await callCloudService(`${SERVICE}user/logout`, {}, options)
  },
  deleteAccount: async (params: { code: string; emailTicket: string }) => {
    await callCloudService(`${SERVICE}user/delete`, params)
  },
  sendEmailCodeWithAuth: (params: { entrance: 'delete_user'; imageTicket: string; code: string }) =>
    callUserService<{ emailTicket: string }>('public/email/send-with-auth', params),
  sendSmsCodeWithAuth: (params: Record<string, unknown>) =>
    callUserService('public/sms/send-with-auth', params),
  resetPasswordWithEmailCode: (params: { email: string; emailTicket: string; code: string }) =>
    callUserService<{ resetTicket: string }>('public/email/resetpassword', params),
  resetPassword: (params: { resetTicket: string; password: string }) =>
    callUserService('public/reset/password', params),
  getAvatarList: () => callUserService<{ avatars: { url: string }[] }>('user/avatar/list'),
  updateAvatar: (params: { avatarUrl: string }) => callUserService('user/avatar/update', params),
  updateUserInfo: (params: { userId: string; username: string }) =>
    callUserService<{ username: string }>('user/update', params),
}
