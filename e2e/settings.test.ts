import type { Page } from '@playwright/test'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { holdBack } from '../standins/cloud/control'
import { deliver, expect, test, type Application } from './application'
import { addNoor, button, compose, goTo, section, signIn, signOut, startSignedIn, wide } from './people'

const language = (page: Page, name: string) => page.getByRole('radio', { name })

async function openSettings(application: Application): Promise<Page> {
  const page = await startSignedIn(application)
  await button(page, 'Account').click()
  await expect(page.getByText(SAMPLE_ACCOUNT.email)).toBeVisible()
  return page
}

test('without a network there is one toast, and a banner until the network is back', async ({
  application,
  cloud,
}) => {
  const page = await openSettings(application)
  cloud.control.online = false
  await button(page, '《Privacy Policy》').click()
  await button(page, '《User Agreement》').click()
  await button(page, 'User Avatar').click()
  await expect(page.getByText('Failed to load avatars. Please try again later.')).toBeVisible()
  await expect(page.getByText('Network error. Check your internet connection.')).toHaveCount(1)

  const banner = page.getByText('Network is currently unavailable.')
  await expect(banner).toBeVisible()
  cloud.control.online = true
  await expect(banner).toBeHidden()
})

test('the second user sees nothing of the first, even when answers for the first come late', async ({
  application,
  cloud,
}) => {
  const noor = addNoor(cloud)
  const answerFirst = ['user/info', 'user/logout'].map(match => holdBack(cloud.control, { match }))
  const page = await startSignedIn(application)
  await signOut(page)
  await signIn(page, noor)
  await button(page, 'Account').click()
  await expect(page.getByText('Noor', { exact: true })).toBeVisible()

  await deliver(page, ...answerFirst)
  await expect(page.getByText(noor.email)).toBeVisible()
  await expect(page.getByText(/mira/i)).toHaveCount(0)
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toMatch(/mira/i)
  await application.quit()
  await button(await application.start(), 'Account').click()
  await expect((await application.page()).getByText(noor.email)).toBeVisible()
})

test('a name that can’t be saved yet can be left, and saved once the profile is there', async ({
  application,
  cloud,
}) => {
  cloud.control.faults.push({ match: 'user/info', times: 100, httpStatus: 503 })
  const page = await openSettings(application)
  const field = page.getByRole('textbox', { name: 'Username' })
  await button(page, 'Edit Username').click()
  await page.keyboard.press('Escape')
  await expect(field).toBeHidden()
  await button(page, 'Edit Username').click()
  await field.fill('Mira Lindqvist')
  cloud.control.faults.length = 0
  await button(page, 'Save').click()
  await expect(page.getByText('Mira Lindqvist', { exact: true })).toBeVisible()
})

test('picture, name and language are changed and stay', async ({ application, cloud }) => {
  const page = await openSettings(application)
  await button(page, 'User Avatar').click()
  await button(page, 'Choose an avatar 3').click()
  await button(page, 'Save Avatar').click()
  await button(page, 'Edit Username').click()
  await page.getByRole('textbox', { name: 'Username' }).fill('  Mira Lindqvist ')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Mira Lindqvist', { exact: true })).toBeVisible()
  const account = cloud.state.accounts.accounts.get(SAMPLE_ACCOUNT.email)
  expect(account).toMatchObject({
    username: 'Mira Lindqvist',
    avatarUrl: expect.stringContaining('/avatars/'),
  })
  await expect(page.getByAltText('User Avatar')).toHaveAttribute('src', account?.avatarUrl ?? '')

  const shellTexts = async () => JSON.stringify(await application.state())
  await expect(language(page, 'Follow system')).toBeChecked()
  await language(page, '日本語').click()
  await expect.poll(shellTexts).toContain('Kelvane を表示')
  await expect.poll(shellTexts).toContain('閉じる')
  await application.quit()

  // The application speaks Japanese now, so "Follow system" is found by its place.
  const again = await application.start()
  await goTo(again, '/general-settings')
  await expect(again.getByText('Mira Lindqvist', { exact: true })).toBeVisible()
  await expect(language(again, '日本語')).toBeChecked()
  expect(await shellTexts()).toContain('Kelvane を表示')
  const followSystem = again.getByRole('radio').last()
  await followSystem.click()
  await expect(followSystem).toBeChecked()
  await expect.poll(shellTexts).toContain('Show Kelvane')
})

test('an account is deleted after both questions, its owner told on any page, and nothing of it stays here', async ({
  application,
  cloud,
}) => {
  const page = await openSettings(application)
  const stored = () => page.evaluate(() => JSON.stringify(localStorage))
  await expect.poll(stored).toContain('Rotterdam')
  const { email, password } = SAMPLE_ACCOUNT
  await page.evaluate(
    saved => window.bridge.ipc.invoke('biometric:saveCredential', saved.email, saved.password),
    { email, password },
  )
  await button(page, 'Request Deletion').click()
  await button(page, 'Continue').click()

  const imageCode = page.getByRole('textbox', { name: 'Image code' })
  await imageCode.fill('????')
  await button(page, 'Send code').click()
  await expect(imageCode).toHaveValue('') // refused: another picture
  await expect(imageCode).toBeFocused()
  await imageCode.fill(cloud.state.accounts.lastCaptcha)
  await button(page, 'Send code').click()
  await expect(page.getByText('The code has been sent to your email')).toBeVisible()
  await expect(imageCode).toHaveValue('') // sending once more needs another picture
  const { code = '' } = cloud.state.accounts.lastMail ?? {}
  await expect(page.getByRole('textbox', { name: 'Email code' })).toBeFocused()
  await compose(page, wide(code), wide(code))
  await expect(page.getByRole('textbox', { name: 'Email code' })).toHaveValue(code)
  const answerDeletion = holdBack(cloud.control, { match: 'user/delete' })
  await button(page, 'Delete account').click()
  await button(page, 'Let me think').click()
  await section(page, 'Devices').click()
  answerDeletion()

  await expect(page.getByText('Account deleted')).toBeVisible()
  expect(cloud.state.accounts.accounts.has(SAMPLE_ACCOUNT.email)).toBe(false)
  await expect(page.getByText('This account has been deleted')).toBeVisible()
  await expect(page.getByText('This account has been deleted')).toBeHidden()
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeVisible()
  expect(await stored()).not.toMatch(/Rotterdam|mira/i)
  expect(await page.evaluate(() => window.bridge.ipc.invoke('biometric:isEnabled'))).toBe(false)
})
