import type { Page } from '@playwright/test'
import { expect, test } from './application'
import { button, ownKit, signIn } from './people'

/** Notes which screen stands in the window, frame by frame, until the answered function tells them. */
async function watchScreens(page: Page): Promise<() => Promise<string[]>> {
  await page.evaluate(() => {
    const seen: string[] = []
    const look = () => {
      const [screen = 'none'] = ['login-card', 'sheet', 'desk'].filter(name =>
        document.querySelector(`.${name}`),
      )
      if (screen !== seen.at(-1)) seen.push(screen)
      requestAnimationFrame(look)
    }
    look()
    Object.assign(window, { seen })
  })
  return () => page.evaluate(() => (window as unknown as { seen: string[] }).seen)
}

/** Until then the next screen's code is on its way. */
const arrived = (page: Page, file: string) =>
  page.waitForFunction(
    name => performance.getEntriesByType('resource').some(entry => entry.name.includes(`/${name}-`)),
    file,
  )

test('one screen takes the other’s place when somebody signs in or out', async ({ application, cloud }) => {
  ownKit(cloud)
  const page = await application.start()
  await button(page, 'Agree').click()
  await arrived(page, 'MainLayout')
  const screens = await watchScreens(page)
  await signIn(page)
  await expect(page.getByText('Room Oslo')).toBeVisible()
  expect(await screens()).toEqual(['login-card', 'sheet'])

  await application.command('clickMenuItem', 'Navigate > Settings')
  await page.getByRole('link', { name: 'Account' }).click()
  await arrived(page, 'LoginDialog')
  await button(page, 'Sign Out').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Sign Out' }).click()
  await expect(button(page, 'Sign In')).toBeVisible()
  expect(await screens()).toEqual(['login-card', 'sheet', 'desk', 'login-card'])
})
