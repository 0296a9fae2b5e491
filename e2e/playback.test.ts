import type { Page } from '@playwright/test'
import { holdBack } from '../standins/cloud/control'
import type { Cloud } from '../standins/cloud/server'
import { deliver, expect, test, type Application } from './application'
import { button, openMeetings, section } from './people'

const position = (page: Page) => page.locator('.transport time').first()

async function playMeeting(application: Application, cloud: Cloud, title: string): Promise<Page> {
  const page = await openMeetings(application, cloud)
  await page.locator('.row').filter({ hasText: title }).click()
  await button(page, 'play').click()
  await expect(position(page)).toHaveText('00:01')
  return page
}

test('a recording plays on under other tabs, and pauses on another page', async ({ application, cloud }) => {
  const page = await playMeeting(application, cloud, 'Rotterdam')
  await page.getByRole('tab', { name: 'Summary' }).click()
  await expect(button(page, 'pause')).toBeHidden()
  await page.getByRole('tab', { name: 'Transcript' }).click()
  await expect(button(page, 'pause')).toBeVisible()

  await section(page, 'Devices').click()
  await section(page, 'Meetings').click()
  await expect(button(page, 'play')).toBeVisible()
})

test('playing goes on after a jump, also when the recording’s address has expired', async ({
  application,
  cloud,
}) => {
  const page = await playMeeting(application, cloud, 'Stock check')
  cloud.state.recordings.addresses.clear()
  const slider = page.getByRole('slider', { name: 'audio seek' })
  await slider.click()
  const half = /^01:3\d:/
  await expect(position(page)).toHaveText(half)
  const before = await position(page).textContent()
  await expect(position(page)).not.toHaveText(before ?? '')
  await expect(position(page)).toHaveText(half)
  await expect(button(page, 'pause')).toBeVisible()
  expect(cloud.state.recordings.addresses.size).toBe(1)

  await slider.press('Home')
  await expect(position(page)).toHaveText(/^00:0/)
  await slider.press('ArrowRight')
  await expect(position(page)).toHaveText(/^00:(0[5-9]|1)/)

  // The new address comes when the user has turned to another page.
  cloud.state.recordings.addresses.clear()
  const address = holdBack(cloud.control, { match: 'raw-url' })
  await slider.click()
  const spinner = page.locator('.transport .spinner')
  await expect(spinner).toBeAttached()
  await section(page, 'Devices').click()
  await deliver(page, address)
  await expect(spinner).not.toBeAttached()
  await section(page, 'Meetings').click()
  await expect(button(page, 'play')).toBeVisible()
  await expect(position(page)).toHaveText(half)
})

test('a recording without an address is played from its stored bytes', async ({ application, cloud }) => {
  cloud.control.faults.push({ match: 'raw-url', code: 7103 })
  await playMeeting(application, cloud, 'Rotterdam')
})

test('a recording that couldn’t be loaded is loaded at the next click', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  cloud.control.faults.push({ match: 'raw', times: 100, httpStatus: 503 })
  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click()
  await expect(page.getByText('Network error.')).toBeVisible()
  cloud.control.faults.length = 0
  await button(page, 'play').click()
  await expect(position(page)).toHaveText('00:01')
})
