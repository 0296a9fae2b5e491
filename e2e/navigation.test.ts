import { expect, test } from './application'
import { button, goTo, ownKit, section, startMeeting, startSignedIn } from './people'

test('the rail leads to each section, and the meetings page isn’t made anew', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  const page = await startSignedIn(application)
  const rail = (name: string) => section(page, name)
  await expect(rail('Devices')).toHaveAttribute('aria-current', 'page')

  await rail('Meetings').click()
  await expect(rail('Meetings')).toHaveAttribute('aria-current', 'page')
  const meetings = await page.locator('main').elementHandle()
  await rail('AI Hub').click()
  await expect(rail('AI Hub')).toHaveAttribute('aria-current', 'page')
  await expect(page.getByRole('heading', { name: 'AI Hub', exact: true })).toBeVisible()
  expect(await meetings?.isVisible()).toBe(false)
  await rail('Meetings').click()
  await expect.poll(() => meetings?.isVisible()).toBe(true)
})

test('the menu leads to a page, and the window’s own button closes it into the tray', async ({
  application,
}) => {
  const page = await startSignedIn(application)
  await application.command('clickMenuItem', 'Navigate > Settings')
  await expect(page.getByRole('heading', { name: 'System Settings' })).toBeVisible()
  await page.getByRole('link', { name: 'Back' }).click()
  await expect(page).toHaveURL(/#\/devices$/)

  await page.getByRole('button', { name: 'Close' }).click()
  await expect.poll(async () => (await application.state()).windows[0]?.visible).toBe(false)
})

test('a page whose code couldn’t be loaded comes with "Retry", which ends no meeting for it', async ({
  application,
  cloud,
}) => {
  const page = await startMeeting(application, cloud)
  await page.route(/GeneralSettings[^/]*\.js/, route => route.abort(), { times: 1 })
  await goTo(page, '/general-settings')
  await button(page, 'Retry').click()
  await section(page, 'Meetings').click()
  await button(page, 'End Meeting').click()
  await expect(page.getByText('Meeting ended. Record saved.')).toBeVisible()

  await goTo(page, '/general-settings')
  await button(page, 'Retry').click()
  await expect(page.getByRole('button', { name: 'Sign Out' })).toBeVisible()
})
