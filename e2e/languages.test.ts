import type { Page } from '@playwright/test'
import { expect, test } from './application'
import { button, goTo, ownKit, pickLanguage, section, startSignedIn } from './people'

/** The languages whose texts the window has fetched. */
const fetched = (page: Page) =>
  page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .flatMap(({ name }) => /\/(zh|ja|ru|es|de|fr)-[^/]+\.js$/.exec(name)?.[1] ?? []),
  )

test('a user reads German from the click on, and from the first screen of the next start', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await button(page, 'Account').click()
  expect(await fetched(page)).toEqual([])
  await page.getByRole('radio', { name: 'Deutsch' }).click()
  await expect(page.locator('html')).toHaveAttribute('lang', 'de')
  expect(await fetched(page)).toEqual(['de'])

  await application.quit()
  const again = await application.start()
  await expect(section(again, 'Besprechungen')).toBeVisible()
  await expect(section(again, 'Meeting-Hub')).toBeVisible()
  expect(await fetched(again)).toEqual(['de'])
  await expect(again.getByRole('region', { name: 'Benachrichtigungen' })).toBeAttached()

  await section(again, 'Besprechungen').click()
  await again.locator('.row').filter({ hasText: 'Customer call' }).click()
  await pickLanguage(again, 'English')
  await expect(again.getByRole('status').filter({ hasText: 'Transkript: Abgeschlossen' })).toBeAttached()
  await goTo(again, '/agents')
  await expect(again.getByText('Modell: nicht eingerichtet')).toBeVisible()
})

test('a user who has chosen no language reads the system’s, Russian too', async ({ application, cloud }) => {
  ownKit(cloud)
  await startSignedIn(application)
  await expect(section(await application.page(), 'Meetings')).toBeVisible()
  await application.quit()
  const page = await application.start({ LANG: 'ru_RU.UTF-8' })
  await expect(section(page, 'Встречи')).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('lang', 'ru')
})
