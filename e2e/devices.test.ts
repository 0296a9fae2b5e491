import type { Page } from '@playwright/test'
import { holdBack } from '../standins/cloud/control'
import { expect, test } from './application'
import { button, compose, kitNamed, ownKit, section, signIn, signOut, startSignedIn } from './people'

const text = (page: Page, words: string) => page.getByText(words, { exact: true })

const kits = (page: Page) => page.getByRole('main').getByRole('listitem')

/** Opens the wizard and waits until it has found the plugged kit. */
async function findKit(page: Page): Promise<void> {
  await button(page, 'Add Device').click()
  await expect(text(page, 'Devices found')).toBeVisible()
}

test('without a bound kit the page asks for one, and so do the meetings', async ({ application }) => {
  const page = await startSignedIn(application)
  await expect(text(page, 'No bound devices')).toBeVisible()
  const meetings = section(page, 'Meetings')
  for (let click = 0; click < 2; click++) await meetings.click({ force: true }) // it is marked as disabled
  await expect(page.locator('.toast', { hasText: 'Please bind a device first' })).toHaveCount(1)
  await expect(page).toHaveURL(/#\/devices$/)

  await button(page, 'Add Device').click()
  await expect(text(page, 'No device found')).toBeVisible()
  await application.command('plugKit')
  await button(page, 'Search again').click()
  await expect(text(page, 'Devices found')).toBeVisible()
})

test('a kit that hangs is not found, and freezes nothing', async ({ application }) => {
  const page = await startSignedIn(application)
  await application.command('plugKit', { delayMs: 600_000 })
  await button(page, 'Add Device').click()
  await expect(text(page, 'No device found')).toBeVisible()
})

test('a kit is bound, pulled out, plugged in, renamed and unbound', async ({ application, cloud }) => {
  const page = await startSignedIn(application)
  await application.command('plugKit', { serialNumber: 'KV-7' })
  const begun = Date.now()
  await findKit(page)
  expect(Date.now() - begun).toBeGreaterThan(1000) // long enough to read that it searches

  await button(page, 'Bind').click()
  await expect(text(page, 'Binding successful')).toBeVisible()
  await expect(page.getByText(/^Closes automatically in [1-5]s$/)).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(kits(page)).toHaveText(/SN: KV-7Connected$/)

  await application.command('unplugKit')
  await expect(text(page, 'Disconnected')).toBeVisible()
  await signOut(page)
  await signIn(page)
  await expect(kits(page)).toHaveText(/SN: KV-7Disconnected$/)
  await application.command('plugKit')
  await expect(text(page, 'Connected')).toBeVisible()

  await button(page, 'Rename Device').click()
  const name = page.getByLabel('Device Name')
  await name.fill('')
  // Longer than a name may be, until it is a word.
  await compose(page, "san'lou'hui'yi'shi", '三楼会议室')
  await expect(name).toHaveValue('三楼会议室')
  await compose(page, "san'lou'hui'yi'shi'er", '三楼会议室二')
  await expect(name).toHaveValue('三楼会议室三楼会议室')
  await name.fill('Room Oslo, second floor')
  await expect(text(page, 'Name can be at most 10 characters')).toBeVisible()
  const answerRenaming = holdBack(cloud.control, { match: 'device/update' })
  await page.keyboard.press('Enter')
  // Another name would be dropped until this one is saved.
  await button(page, 'Rename Device').press('Enter')
  await expect(page.getByRole('dialog')).toBeHidden()
  answerRenaming()
  await button(page, 'Room Oslo,').click()
  await expect(page.getByRole('heading', { name: 'Product Overview' })).toBeVisible()
  await section(page, 'Devices').click()
  await expect(kits(page)).toHaveCount(1)

  await button(page, 'Room Oslo,').click()
  await button(page, 'Unbind').click()
  await button(page, 'Confirm unbind').click()
  await expect(text(page, 'No bound devices')).toBeVisible()
})

test('a kit that belongs to somebody else, or that the cloud refuses, stays unbound', async ({
  application,
  cloud,
}) => {
  const page = await startSignedIn(application)
  cloud.state.devices.bound.set('somebody else', [kitNamed('KV-1')])
  await application.command('plugKit', { serialNumber: 'KV-1' })
  await findKit(page)
  await expect(text(page, 'Bound to another account')).toBeVisible()
  await expect(button(page, 'Bind')).toBeHidden()

  await application.command('plugKit', { serialNumber: 'KV-2' })
  await expect(text(page, 'SN: KV-2')).toBeVisible()
  await application.command('power', 'resume') // no kit can be read right after this
  await text(page, 'Searching for devices...').waitFor()
  await expect(text(page, 'SN: KV-2')).toBeVisible()
  cloud.control.faults.push({ match: 'device/activate', payloadStatus: 30000 })
  await button(page, 'Bind').click()
  await expect(text(page, 'Binding failed')).toBeVisible()

  await button(page, 'Back').click()
  cloud.control.faults.push({ match: 'device/bind', payloadStatus: 5003 })
  await button(page, 'Bind').click()
  await expect(text(page, 'Bound to another account')).toBeVisible()
  await button(page, 'Cancel').click()
  await expect(text(page, 'No bound devices')).toBeVisible()
})

test('the list shows a kit that the cloud has bound after the dialog was closed', async ({
  application,
  cloud,
}) => {
  const page = await startSignedIn(application)
  await application.command('plugKit', { serialNumber: 'KV-1' })
  await findKit(page)
  const bindFirst = holdBack(cloud.control, { match: 'device/bind' })
  await button(page, 'Bind').click()
  await expect.poll(() => cloud.control.requests).toContain('deviceservice/device/bind')
  await application.command('unplugKit')
  await expect(text(page, 'No device found')).toBeVisible()
  await button(page, 'Cancel').click()
  bindFirst()
  await expect(kits(page)).toHaveText(/SN: KV-1Disconnected$/)

  // Another kit is plugged in, but the system reports no change.
  await application.command('changeKit', { attached: true, serialNumber: 'KV-2' })
  await findKit(page)
  const bindSecond = holdBack(cloud.control, { match: 'device/bind' })
  await button(page, 'Bind').click()
  await expect.poll(() => cloud.control.faults).toEqual([])
  await button(page, 'Cancel').click()
  bindSecond()
  await expect(kits(page)).toHaveText([/SN: KV-1Disconnected$/, /SN: KV-2Connected$/])
})

test('a kit whose binding has lost its answer is in the list once the wizard has found it bound', async ({
  application,
  cloud,
}) => {
  const page = await startSignedIn(application)
  await application.command('plugKit', { serialNumber: 'KV-1' })
  await findKit(page)
  cloud.control.faults.push(
    { match: 'device/bind', answerLost: true, times: 5 },
    { match: 'device/list', httpStatus: 503, times: 2 },
  )
  await button(page, 'Bind').click()
  await expect(text(page, 'Binding failed')).toBeVisible()
  await expect.poll(() => cloud.control.faults.some(({ match }) => match === 'device/list')).toBe(false)
  await button(page, 'Search again').click()
  await expect(button(page, 'Bound')).toBeVisible()
  await button(page, 'Cancel').click()
  await expect(kits(page)).toHaveText(/SN: KV-1Connected$/)
})

test('a kit that was unbound on another computer can be bound again', async ({ application, cloud }) => {
  ownKit(cloud, 'KV-1')
  const page = await startSignedIn(application)
  await expect(kits(page)).toHaveCount(1)
  cloud.state.devices.bound.clear()
  await section(page, 'Account').click()
  await expect(text(page, 'My Devices')).toBeHidden()
  await section(page, 'Devices').click()
  await expect(text(page, 'No bound devices')).toBeVisible()
  await application.command('plugKit', { serialNumber: 'KV-1' })
  await findKit(page)
  await expect(button(page, 'Bind')).toBeVisible()
})

test('a list of kits that couldn’t be loaded isn’t shown as empty, and is loaded when the network is back', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  cloud.control.faults.push({ match: 'device/list', times: 2, httpStatus: 503 })
  const page = await startSignedIn(application)
  await expect(text(page, 'Failed to load')).toBeVisible()
  cloud.control.online = false
  await expect(page.getByRole('alert')).toBeVisible()
  cloud.control.online = true
  await expect(kits(page)).toHaveCount(1)
})
