/*
 * Drives a running cloud over HTTP and checks accounts, ordered faults and being offline. Each
 * test gets a new cloud without a state file, so nothing carries over from one to the next.
 * Captcha and mail codes, which a person would read, are taken straight from `cloud.state`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { SAMPLE_ACCOUNT } from './accounts'
import { startCloud, type Cloud } from './server'

let cloud: Cloud
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue()
  cloud = await startCloud({ port: 0 })
})
afterEach(() => cloud.close())

const post = (path: string, body: object, headers: Record<string, string> = {}) =>
  fetch(cloud.url + path, { method: 'POST', headers, body: JSON.stringify(body) })

/** The operation's payload, or the envelope's status when there is none. */
async function call(operation: string, params: object, token = ''): Promise<Record<string, unknown>> {
  const url = `vaskos://halvik-userservice/api/${operation}`
  const reply = await post('/appserver/gateway/app/v1', { url, params }, { 'access-token': token })
  const { status, data } = (await reply.json()) as {
    status: number
    data: { resources: { payload: object }[] }
  }
  // A status in the payload replaces the envelope's, because it is spread last. A refusal such as
  // 10005 comes in the payload of an envelope with 0, whereas 401 for a missing sign-in comes in
  // an envelope without resources.
  return { status, ...data.resources[0]?.payload }
}

/**
 * The captcha's ticket and code are needed to send the mail. The result is shaped to be spread
 * into the next operation's parameters, and the code is read at once because the state holds only
 * the last one.
 */
async function sendCode(entrance: string, email: string) {
  const { imageTicket } = await call('public/captcha/generate', { entrance })
  const code = cloud.state.accounts.lastCaptcha
  const { emailTicket } = await call('public/email/send', { entrance, email, imageTicket, code })
  return { emailTicket, code: cloud.state.accounts.lastMail?.code }
}

test('an account is made, signs in, forgets its password and is deleted', async () => {
  const email = 'ada@kelvane.test'
  const code = await sendCode('register', email)
  expect(await call('public/email/register', { email, password: 'Old-pass1!', ...code })).toHaveProperty(
    'accessToken',
  )
  expect(await call('public/email/register', { email, password: 'Again1!!', ...code })).toMatchObject({
    status: 10005,
  })

  const reset = await call('public/email/resetpassword', {
    email,
    ...(await sendCode('forget_password', email)),
  })
  await call('public/reset/password', { resetTicket: reset.resetTicket, password: 'New-pass1!' })
  // The old password has to fail as well: a reset that merely added the new one would pass the
  // next step.
  expect(await call('public/email/passwordlogin', { email, password: 'Old-pass1!' })).toMatchObject({
    status: 10008,
  })
  const { accessToken } = await call('public/email/passwordlogin', { email, password: 'New-pass1!' })

  const farewell = await sendCode('delete_user', email)
  await call('user/delete', farewell, String(accessToken))
  // The token was good until the deletion, so 401 shows that it no longer leads to an account.
  expect(await call('user/info', {}, String(accessToken))).toMatchObject({ status: 401 })
  expect(await call('public/email/passwordlogin', { email, password: 'New-pass1!' })).toMatchObject({
    status: 10007,
  })
})

test('the next matching request goes wrong as ordered, the one after it is answered', async () => {
  await post('/control/next', { match: 'passwordlogin', payloadStatus: 401 })
  // This order stays open throughout, which shows that a fault waits for a request that matches
  // it.
  await post('/control/next', { match: 'user/info', httpStatus: 502 })
  expect(await call('public/email/passwordlogin', SAMPLE_ACCOUNT)).toMatchObject({ status: 401 })
  expect(await call('public/email/passwordlogin', SAMPLE_ACCOUNT)).toHaveProperty('accessToken')
})

test('offline, only the control interface answers', async () => {
  // The server now drops connections without a reply, so `fetch` rejects instead of returning a
  // status.
  await post('/control/online', { online: false })
  await expect(call('user/info', {})).rejects.toThrow('fetch failed')
  expect(await (await fetch(`${cloud.url}/control/online`)).json()).toEqual({ online: false })
  // A reset brings fresh control values, and with them the network. The 401 is an ordinary answer
  // to a call without a token.
  await post('/control/reset', {})
  expect(await call('user/info', {})).toMatchObject({ status: 401 })
})
