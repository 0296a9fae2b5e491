import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { expect, test } from './application'

test('a signed-in user starts with the devices, follows the menu and closes the window into the tray', async ({
  application,
  cloud,
}) => {
  const page = await application.start()
  await expect(page.getByText('Your AI workspace for smarter collaboration.')).toBeVisible()

  cloud.state.accounts.sessions.set('token-1', SAMPLE_ACCOUNT.email)
  await page.evaluate(email => {
    const user = { email, name: 'Mira' }
    localStorage.setItem('token', 'token-1')
    localStorage.setItem(
      'ternwick-auth',
      JSON.stringify({ state: { user, isLoggedIn: true, accessToken: 'token-1' }, version: 0 }),
    )
  }, SAMPLE_ACCOUNT.email)
  await application.command('clickMenuItem', 'View > Reload')
  await expect(page).toHaveURL(/#\/devices$/)

  await application.command('clickMenuItem', 'Navigate > Settings')
  await expect(page.getByRole('heading', { name: 'System Settings' })).toBeVisible()
  await page.getByRole('link', { name: 'Back' }).click()
  await expect(page).toHaveURL(/#\/devices$/)

  await page.getByRole('button', { name: 'Close' }).click()
  await expect.poll(async () => (await application.state()).windows[0]?.visible).toBe(false)
})
