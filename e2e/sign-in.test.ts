import { rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { holdBack } from '../standins/cloud/control'
import type { Cloud } from '../standins/cloud/server'
import { deliver, expect, test } from './application'
import {
  addNoor,
  button,
  clickToClose,
  compose,
  ownKit,
  section,
  signIn,
  startSignedIn,
  wide,
} from './people'

const { email, password } = SAMPLE_ACCOUNT
const NEW_PASSWORD = 'Sunrise2#'

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true })
const loginCard = (page: Page) => page.getByText('Your AI workspace for smarter collaboration.')
const devicesPage = (page: Page) => page.getByRole('navigation')

/** Asks for a code by mail and waits for the captcha, which deletes what was typed before it came. */
async function askForCode(page: Page): Promise<void> {
  await button(page, 'Send Code').dblclick()
  await expect(field(page, 'CAPTCHA')).toBeFocused()
  await expect(page.getByRole('dialog').locator('img')).toBeVisible()
}

/** Reads the picture and the mail like a person, and types what they say. */
async function proveAddress(page: Page, cloud: Cloud, address: string): Promise<void> {
  await askForCode(page)
  const letters = wide(cloud.state.accounts.lastCaptcha)
  await compose(page, letters, letters)
  await page.keyboard.press('Enter')
  await expect(page.getByText(`A code has been sent to ${address}`)).toBeVisible()
  await expect(field(page, '4-digit code')).toBeFocused()
  await page.keyboard.type(cloud.state.accounts.lastMail?.code ?? '')
}

test('nothing is sent before the user agrees; declining quits', async ({ application, cloud }) => {
  const sendPolicies = holdBack(cloud.control, { match: 'privacy/policies', times: 2 })
  const page = await application.start()
  // The policies are still on their way: the dialog comes with the first attempt.
  await signIn(page)
  await expect(page.getByText('Privacy authorization')).toBeVisible()
  await expect(page.getByText('Checking privacy agreements, please wait…')).toBeVisible()
  sendPolicies()
  expect(cloud.control.requests).not.toContain('userservice/public/email/passwordlogin')

  await clickToClose(button(page, 'Decline'))
  expect(await application.ended()).toBe(0)

  const again = await application.start()
  await button(again, '"Privacy Policy"').click()
  await expect
    .poll(async () => (await application.state()).openedOutside)
    .toEqual([expect.stringContaining('/policies/PRIVACY_POLICY')])
  await button(again, 'Agree').click()
  await signIn(again)
  await expect(again.getByText('Success! Welcome back.')).toBeVisible()

  // The next signed-out user is asked anew only because a text has changed.
  cloud.state.accounts.sessions.clear()
  cloud.state.policies.texts.PRIVACY_POLICY += ' New.'
  await application.quit()
  await expect((await application.start()).getByText('Privacy authorization')).toBeVisible()
})

test('a consent is stored, however long the policies take', async ({ application, cloud }) => {
  const sendPolicies = holdBack(cloud.control, { match: 'privacy/policies', times: 4 })
  const page = await application.start()
  await signIn(page)
  await page.clock.install()
  await button(page, 'Agree').click()
  const asked = () => cloud.control.requests.filter(request => request.includes('privacy/policies'))
  await expect.poll(asked).toHaveLength(4)
  await page.clock.fastForward(20_000)
  sendPolicies()
  const stored = () => expect(application.read('config/Kelvane/privacy.json')).toContain('privacyHash')
  await expect(stored).toPass({ timeout: 10_000 })
})

test('a user stays signed in over restarts, also when the page has lost its storage', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  cloud.control.faults.push({ match: 'user/info', times: 3, payloadStatus: 600 })
  const page = await startSignedIn(application)
  await expect(page.getByText('Success! Welcome back.')).toBeVisible()
  await section(page, 'Meetings').click()
  await expect(page.getByText('Stock check')).toBeVisible() // as soon as the cloud says who the user is
  await application.quit()

  const second = await application.start()
  await expect(devicesPage(second)).toBeVisible()
  await application.quit()
  rmSync(join(application.home, 'config/Kelvane/chromium/Default/Local Storage'), { recursive: true })

  const third = await application.start()
  await expect(devicesPage(third)).toBeVisible()
  await expect(loginCard(third)).toBeHidden()
})

test('a code by mail needs a read picture, and signs in', async ({ application, cloud }) => {
  const page = await application.start()
  await button(page, 'Agree').click()
  await field(page, 'Email').focus()
  await compose(page, wide('mira'), wide(email.replace('.t', '')))
  for (const _ of 'est') await page.keyboard.press('ArrowLeft')
  for (const sign of ['。', 'ｔ']) await compose(page, sign, sign)
  await expect(field(page, 'Email')).toHaveValue(email)
  await page.getByRole('tab', { name: 'Email code' }).click()
  await expect(field(page, 'Email')).toBeFocused()
  await page.keyboard.type('mira@gmial.com')
  await button(page, 'Send Code').click()
  await expect(page.getByText('The email domain may be incorrect. Did you mean @gmail.com?')).toBeVisible()

  // An Asian input method is still switched on.
  await field(page, 'Email').fill('')
  await compose(page, wide('mira'), wide(email).replace('．', '。'))
  await expect(field(page, 'Email')).toHaveValue(email)
  await askForCode(page)
  await page.keyboard.type('????')
  await page.keyboard.press('Enter')
  await expect(field(page, 'CAPTCHA')).toHaveValue('') // refused: another picture
  await page.keyboard.press('Escape')

  await proveAddress(page, cloud, email)
  await expect(page.getByRole('button', { name: /^Resend \(5\ds\)$/ })).toBeDisabled()
  await page.keyboard.press('Enter')
  await expect(page.getByText('Success! Welcome back.')).toBeVisible()
})

test('a fingerprint signs in whoever waits in the empty form', async ({ application, cloud }) => {
  const page = await application.start()
  await button(page, 'Agree').click()
  await page.evaluate(credential => {
    const { ipc } = window.bridge
    const real = (...call: unknown[]) => (ipc.invoke as (...call: unknown[]) => unknown)(...call)
    const answers: Record<string, unknown> = {
      'biometric:isAvailable': true,
      // The reader answers when the user is in the field already.
      'biometric:isEnabled': new Promise(resolve => Object.assign(window, { findReader: resolve })),
      'biometric:authenticate': true,
      'biometric:getCredential': credential,
    }
    const invoke = async (channel: keyof typeof answers, ...args: unknown[]) =>
      channel in answers ? answers[channel] : real(channel, ...args)
    Object.assign(window, { bridge: { ...window.bridge, ipc: { ...ipc, invoke } } })
  }, SAMPLE_ACCOUNT)
  await button(page, 'Sign Up').click()
  await button(page, 'Sign In').click()
  await field(page, 'Email').focus()
  const answer = holdBack(cloud.control, { match: 'passwordlogin' })
  await page.evaluate(() => (window as unknown as { findReader: (found: boolean) => void }).findReader(true))
  await expect(button(page, 'Signing in…')).toBeVisible()
  answer()
  await expect(page.getByText('Success! Welcome back.')).toBeVisible()
})

test('a newcomer registers, and a forgotten password is replaced', async ({ application, cloud }) => {
  const newcomer = 'noor@kelvane.test'
  let page = await application.start()
  await button(page, 'Agree').click()
  await button(page, 'Sign Up').click()
  // With an Asian input method that is still switched on.
  await expect(field(page, 'Email')).toBeFocused()
  await compose(page, '诺or', 'noor')
  await page.keyboard.type('@kelvane.test')
  await expect(field(page, 'Email')).toHaveValue(newcomer)
  await field(page, 'Password').fill('sunrise')
  await expect(page.getByText('Password requirements')).toBeVisible()
  await button(page, 'Show').click()
  await field(page, 'Password').fill('')
  await compose(page, 'Ｗｅｌｃｏｍｅ１！', 'Ｗｅｌｃｏｍｅ１！')
  await expect(field(page, 'Password')).toHaveValue(password)
  await proveAddress(page, cloud, newcomer)
  cloud.control.faults.push({ match: 'email/register', sentTwice: true }) // the second one is refused
  await button(page, 'Sign Up').click()
  await expect(devicesPage(page)).toBeVisible()
  await expect(page.getByText('Registration complete. Welcome aboard!')).toBeVisible()

  cloud.state.accounts.sessions.clear()
  await application.quit()
  page = await application.start()
  await expect(button(page, 'Sign In')).toBeVisible()
  await expect(async () => {
    // The click does nothing while the earlier consent is still being compared with the current policies.
    await button(page, 'Forgot password?').click({ timeout: 1000 })
    await expect(page.getByRole('heading', { name: 'Reset Password' })).toBeVisible({ timeout: 1000 })
  }).toPass()
  await field(page, 'Email').fill(newcomer)
  await proveAddress(page, cloud, newcomer)
  await button(page, 'Next').click()
  await expect(field(page, 'New password')).toBeFocused()
  await page.keyboard.type(NEW_PASSWORD)
  await field(page, 'Confirm password').fill('Sunrise2')
  await field(page, 'New password').focus()
  await expect(page.getByText('Passwords do not match')).toBeVisible()
  await field(page, 'Confirm password').fill(NEW_PASSWORD)
  cloud.control.faults.push({ match: 'reset/password', sentTwice: true })
  await page.keyboard.press('Enter')
  await expect(devicesPage(page)).toBeVisible()
  await expect(page.getByText('Password reset successfully')).toBeVisible()
  expect(cloud.state.accounts.accounts.get(newcomer)?.password).toBe(NEW_PASSWORD)
})

test('a failed sign-in says so, the newest of several counts, and a full storage stops none', async ({
  application,
  cloud,
}) => {
  const noor = addNoor(cloud)
  const page = await application.start()
  await button(page, 'Agree').click()
  await page.evaluate(() => {
    for (let length = 2 ** 22; length >= 1; length /= 2) {
      const fill = (localStorage.getItem('ternwick-meetings') ?? '') + 'x'.repeat(length)
      try {
        localStorage.setItem('ternwick-meetings', fill)
      } catch {
        // A smaller piece may still fit.
      }
    }
  })
  const withoutPayload = JSON.stringify({ status: 0, data: { resources: [] } })
  cloud.control.faults.push({ match: 'passwordlogin', body: withoutPayload })
  await signIn(page)
  await expect(page.getByText('Request failed. Try again later.')).toBeVisible()

  const answerFirst = holdBack(cloud.control, { match: 'passwordlogin' })
  await signIn(page)
  // A new password signs in, too.
  await button(page, 'Forgot password?').click()
  await field(page, 'Email').fill(email)
  await proveAddress(page, cloud, email)
  await button(page, 'Next').click()
  await field(page, 'New password').fill(NEW_PASSWORD)
  await field(page, 'Confirm password').fill(NEW_PASSWORD)
  const answerSecond = holdBack(cloud.control, { match: 'reset/password' })
  await page.keyboard.press('Enter')
  await button(page, 'Sign In').click()
  await signIn(page, noor)
  await button(page, 'Account').click()
  // Gone with the sign-in, long before its own time is over.
  await expect(page.getByText('Request failed. Try again later.')).toBeHidden({ timeout: 2000 })
  await expect(page.getByText(noor.email)).toBeVisible()
  await deliver(page, answerFirst, answerSecond)
  await expect(page.getByText(noor.email)).toBeVisible()
})
