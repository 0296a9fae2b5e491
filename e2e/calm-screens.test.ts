import type { Page } from '@playwright/test'
import { join } from 'node:path'
import { holdBack } from '../standins/cloud/control'
import { meetingNamed } from '../standins/cloud/meetings'
import { setMoods } from '../standins/runtime/moods'
import { expect, test } from './application'
import { callHostApi, startGateway } from './host-api'
import { button, goTo, openMeetings, ownKit, section, signIn, startAt } from './people'

/** Notes which screen the window shows, frame by frame. The returned function lists them. */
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

/** Waits until the code of the next screen has been loaded. */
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

test('the focus comes back from menus and dialogs, and goes to the neighbour of a deleted entry', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  const row = (title: string) => page.locator('.row').filter({ hasText: title })
  await row('Rotterdam').focus()
  await press('Shift+F10')
  await page.getByRole('menuitem', { name: 'Rename' }).press('Enter')
  await expect(page.getByRole('textbox', { name: 'Rename Meeting' })).toBeFocused()
  await expect(page.locator('[data-asked] > .row')).toContainText('Rotterdam')
  await press('Escape')
  await expect(row('Rotterdam')).toBeFocused()

  await press('Shift+F10')
  await page.getByRole('menuitem', { name: 'Delete' }).press('Enter')
  await expect(page.getByRole('dialog')).toContainText('Rotterdam')
  await press('Tab', 'Enter')
  await expect(row('三号冷库')).toBeFocused()

  await button(page, 'Hide meeting panel').press('Enter')
  await expect(button(page, 'Show meeting panel')).toBeFocused()
  await press('Enter')
  await expect(button(page, 'Hide meeting panel')).toBeFocused()

  await section(page, 'Devices').press('Enter')
  await button(page, 'Room Oslo').press('Enter')
  await button(page, 'Unbind').press('Enter')
  await button(page, 'Confirm unbind').press('Enter')
  // The details are gone, and so is the list's last entry.
  await expect(button(page, 'Add Device')).toBeFocused()
})

test('nothing on a page moves while it waits for the cloud', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  const player = page.getByRole('button', { name: 'play', exact: true })
  await expect(player).toBeEnabled()
  const place = await player.boundingBox()
  const picker = await page.getByRole('combobox').boundingBox()
  const { id } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  const sendMeeting = holdBack(cloud.control, { match: `sessions/${id}` })
  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click()
  await expect(page.getByText('Loading…')).toBeVisible()
  expect(await player.boundingBox()).toEqual(place)
  expect(await page.getByRole('combobox').boundingBox()).toEqual(picker)
  sendMeeting()

  await expect(page.locator('.line').first()).toBeVisible()
  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  const width = (await button(page, 'Confirm').boundingBox())?.width
  const saveName = holdBack(cloud.control, { match: 'metadata' })
  await button(page, 'Confirm').click()
  expect((await button(page, 'Saving…').boundingBox())?.width).toBe(width)
  saveName()

  await button(page, 'Account').click()
  const sendAvatars = holdBack(cloud.control, { match: 'avatar' })
  await page.getByRole('main').getByRole('button', { name: 'avatar' }).click()
  const dialog = page.getByRole('dialog')
  const size = await dialog.locator('> div').boundingBox()
  sendAvatars()
  await expect(dialog.getByRole('button', { name: 'Choose an avatar 1' })).toBeVisible()
  expect(await dialog.locator('> div').boundingBox()).toEqual(size)
})

test('a window that is loaded again on the meetings never says that there are none', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await expect(page.getByText('No more records')).toBeVisible()
  await page.addInitScript(() => {
    const seen: (string | null)[] = []
    const look = () => {
      const text = document.querySelector('.list-empty')?.textContent
      if (text && text !== seen.at(-1)) seen.push(text)
      requestAnimationFrame(look)
    }
    look()
    Object.assign(window, { seen })
  })
  await page.reload()
  await expect(page.getByText('No more records')).toBeVisible()
  expect(await page.evaluate('seen')).not.toContain('No meetings yet')
})

test('a list stays in its place while the gateway restarts', async ({ application }) => {
  const page = await startAt(application, '/agents')
  await startGateway()
  await expect(page.getByText(/^Gateway is/)).toBeHidden()
  const agent = page.getByRole('heading', { name: 'Main Agent' })
  const place = await agent.boundingBox()
  setMoods({ startMs: 3000 }, join(application.home, 'tmp'))
  const restarting = callHostApi('POST', 'gateway/restart')
  await expect(page.getByText('Gateway is starting…')).toBeVisible()
  expect(await agent.boundingBox()).toEqual(place)
  await restarting
})

test('an enlarged page ends with the window, and so does a dialog', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  await startGateway()
  const zoom = (how: 'Zoom In' | 'Reset Zoom') => application.command('clickMenuItem', `View > ${how}`)
  const leftOf = async (part: string) =>
    (await page.locator(part).filter({ visible: true }).first().boundingBox())?.x ?? NaN
  const offset = async () => Math.abs((await leftOf('.scroll > .column')) - (await leftOf('.page-head')))
  for (const steps of [2, 5]) {
    for (let step = 0; step < steps; step++) await zoom('Zoom In')
    for (const [path, lowest] of [
      ['/meetings', '.transport'],
      ['/meetings/workspace', '.composer-note'],
    ] as const) {
      await goTo(page, path)
      await expect(page.locator(lowest)).toBeInViewport({ ratio: 1 })
      await expect(button(page, 'Account')).toBeInViewport({ ratio: 1 })
      // What scrolls stays in line with its title, though its scrollbar takes less of an enlarged page.
      await expect.poll(offset).toBeLessThan(1)
    }
    await goTo(page, '/meetings')
    await button(page, 'Hide meeting panel').click()
    const title = page.locator('.page-title').filter({ visible: true })
    await title.click({ trial: true, position: { x: 4, y: 4 } }) // not the button that shows the panel again
    await button(page, 'Show meeting panel').click()
    await goTo(page, '/cron')
    await button(page, 'New Task').click()
    await expect(button(page, 'Create Task')).toBeInViewport({ ratio: 1 })
    await button(page, 'Cancel').click()
    await zoom('Reset Zoom')
  }
})

test('a toast can be closed, however long it is, and the others still go by themselves', async ({
  application,
  cloud,
}) => {
  const page = await application.start()
  await button(page, 'Agree').click()
  const fail = async (message: string) => {
    cloud.control.faults.push({ match: 'passwordlogin', payloadStatus: 1, message })
    await signIn(page)
    await expect(toast(message)).toBeVisible()
  }
  const toast = (text: string) => page.locator('.toast', { hasText: text })
  const close = (text: string) => toast(text).getByRole('button')
  for (const message of ['First', 'Second', 'Long '.repeat(1600)]) await fail(message)
  expect(await toast('Long').evaluate(long => long.clientHeight / innerHeight)).toBeLessThanOrEqual(0.4)
  await close('First').click()
  await expect(toast('Second')).toBeHidden()

  await close('Long').dblclick({ delay: 50 })
  await page.mouse.move(0, 0)
  await fail('Fourth')
  await expect(toast('Fourth')).toBeHidden()
})
