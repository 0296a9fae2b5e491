import type { Page } from '@playwright/test'
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { expect, test, type Application } from './application'
import { button, clickToClose, goTo, signIn, signOut, startSignedIn } from './people'

const settingsPage = async (application: Application): Promise<Page> => {
  const page = await startSignedIn(application)
  await expect(button(page, 'Account')).toBeVisible()
  await application.command('clickMenuItem', 'Navigate > Settings')
  return page
}
const updateSwitch = (page: Page, name: string) => page.getByRole('switch', { name })
/** Packages, whole or not, below the temporary folder. */
const packages = (application: Application) =>
  readdirSync(join(application.home, 'tmp'), { recursive: true, encoding: 'utf8' }).filter(name =>
    basename(name).startsWith('Kelvane-'),
  )

test('an update is found, fetched and installed, and the new version starts when the old one has ended', async ({
  application,
  cloud,
}) => {
  // As in an AppImage, whose file lies in a folder that isn't there yet.
  const installed = join(application.home, 'programs', 'Kelvane.AppImage')
  Object.assign(application.env, { APPIMAGE: installed, APPDIR: dirname(process.execPath) })
  const page = await settingsPage(application)
  await button(page, 'Check for Updates').click()
  await expect(page.getByText('You are on the latest version')).toBeVisible()
  await expect(page.getByText('You are on the latest version')).toBeHidden()

  cloud.state.updates.offer = { version: '1.3.0', heldAt: 0.37 }
  await button(page, 'Check for Updates').click()
  await expect(page.getByText('Latest Version CN-P-V1.3')).toBeVisible()
  await button(page, 'Update Now').click()
  await expect(button(page, 'Downloading 37%...')).toBeVisible()
  // After a reload the page finds the download again.
  await page.reload()
  await application.command('clickMenuItem', 'Navigate > Settings')
  await button(page, 'Check for Updates').click()
  await button(page, 'Update Now').click()
  await expect(button(page, 'Downloading 37%...')).toBeVisible()
  delete cloud.state.updates.offer.heldAt
  const install = button(page, 'Download complete, install now')
  await expect(install).toBeVisible()

  // The system has tidied its temporary folder.
  for (const name of packages(application)) rmSync(join(application.home, 'tmp', name))
  await install.click()
  await expect(page.getByText('Failed to start the installer. Please try again.')).toBeVisible()
  await button(page, 'Update Now').click()
  await expect(install).toBeVisible()
  await expect(page.getByText('Failed to start the installer. Please try again.')).toBeHidden()

  await install.click()
  await expect(page.getByText('Failed to start the installer. Please try again.')).toBeVisible()
  mkdirSync(dirname(installed))
  writeFileSync(installed, 'the old version')
  await clickToClose(install)
  expect(await application.ended()).toBe(0)
  await expect.poll(() => application.read('kelvane-update')).toBe('1.3.0\n')
  expect(application.read('programs/Kelvane.AppImage')).toContain('1.3.0')
})

test('a damaged package is refused, and the log tells about it', async ({ application, cloud }) => {
  cloud.state.updates.offer = { version: '1.3.0', damaged: true }
  const page = await settingsPage(application)
  await button(page, 'Check for Updates').click()
  await button(page, 'Update Now').click()
  await expect(page.getByText('Download failed, please try again')).toBeVisible()
  await button(page, 'Open Log').click()
  await expect
    .poll(async () => (await application.state()).openedOutside)
    .toContainEqual(expect.stringMatching(/logs$/))
  await expect.poll(application.log).toContain('instead of')
  expect(packages(application)).toEqual([])
  await expect(button(page, 'Update Now')).toBeVisible()
})

test('a download goes on for another user, and ends when the server has been silent for 30 s', async ({
  application,
  cloud,
}) => {
  cloud.state.updates.offer = { version: '1.3.0', heldAt: 0.5 }
  const page = await settingsPage(application)
  await button(page, 'Check for Updates').click()
  await button(page, 'Update Now').click()
  await expect(button(page, 'Downloading 50%...')).toBeVisible()
  expect(packages(application)).toHaveLength(1)

  await page.getByRole('link', { name: 'Back' }).click()
  await signOut(page)
  await signIn(page)
  await expect(button(page, 'Account')).toBeVisible()
  // During a download the tray's item doesn't look for updates again.
  await application.command('clickTrayItem', 'Check for Updates...')
  await expect(page.getByText('50% complete')).toBeVisible()

  await expect(page.getByText('Download timed out, please check your network and retry')).toBeVisible({
    timeout: 40_000,
  })
  await expect(button(page, 'Download Update')).toBeVisible()
  expect(packages(application)).toEqual([])
})

test('the tray looks for updates from a hidden window; the running version isn’t offered as one', async ({
  application,
  cloud,
}) => {
  const page = await startSignedIn(application)
  await expect(button(page, 'Account')).toBeVisible()
  cloud.state.updates.offer = { version: await page.evaluate(() => window.bridge.ipc.invoke('app:version')) }
  await application.command('closeWindow', 1)
  await application.command('clickTrayItem', 'Check for Updates...')
  await expect(page.getByText('Your app is up to date')).toBeVisible()
  expect((await application.state()).windows[0]).toMatchObject({ visible: true, focused: true })

  // A half-filled form stays, and a message tells it.
  await goTo(page, '/general-settings')
  await button(page, 'Edit Username').click()
  await application.command('clickTrayItem', 'Check for Updates...')
  await expect(page.getByText('Your app is up to date')).toBeVisible()
  await expect(page.getByRole('textbox', { name: 'Username' })).toBeVisible()
  await page.keyboard.press('Escape')

  // An update without notes has a date all the same.
  cloud.state.updates.offer = { version: '1.3.0', description: '' }
  await application.command('clickTrayItem', 'Check for Updates...')
  await expect(page.getByText('12/29/2026')).toBeVisible()
})

test('updates come by themselves when the user wants that, also after a restart', async ({
  application,
  cloud,
}) => {
  const page = await settingsPage(application)
  await application.command('clickTrayItem', 'Check for Updates...')
  for (const name of ['Auto-check for updates', 'Auto-update']) await updateSwitch(page, name).click()
  await application.quit()

  cloud.state.updates.offer = { version: '1.3.0' }
  const again = await application.start()
  await expect(again.getByText('Downloaded 1.3.0')).toBeVisible()
  expect(packages(application)).toEqual([expect.stringMatching(/Kelvane-1\.3\.0-linux-x64\.AppImage$/)])
  await application.command('clickTrayItem', 'Check for Updates...')
  await expect(updateSwitch(again, 'Auto-check for updates')).toBeChecked()
  await expect(updateSwitch(again, 'Auto-update')).toBeChecked()
  await expect(button(again, 'Install & Restart')).toBeVisible()
  await goTo(again, '/general-settings')
  await button(again, 'Edit Username').click()
  await application.command('clickTrayItem', 'Check for Updates...')
  await expect(again.getByText('Ready to Install: v1.3.0')).toBeVisible()
})
