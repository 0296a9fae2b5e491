import { existsSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { PNG } from 'pngjs'
import decodeQR from 'qr/decode.js'
import { countClients, scanWithPhone } from '../standins/runtime/phone'
import { expect, test } from './application'
import { callHostApi, listenToEvents, startGateway } from './host-api'
import { button, goTo, startSignedIn } from './people'

/** The text that a phone reads from the QR code's picture. */
const read = (picture = '') => decodeQR(PNG.sync.read(Buffer.from(picture, 'base64')))

test('a phone that scans the code pairs WhatsApp, even if the dialog is closed; a cancelled pairing leaves nothing behind', async ({
  application,
}) => {
  const page = await startSignedIn(application)
  const temporary = join(application.home, 'tmp')
  const credentials = join(application.home, '.openclaw/credentials/whatsapp')
  const heard = await listenToEvents('channel:whatsapp')
  const start = (accountId?: string) => callHostApi('POST', 'channels/whatsapp/start', { accountId })
  expect(await start('../x')).toMatchObject({ success: false })

  expect(await start('sales')).toEqual({ success: true })
  await expect.poll(() => heard.length).toBe(1)
  expect(countClients(temporary)).toBe(1)
  await callHostApi('POST', 'channels/whatsapp/cancel')
  await expect.poll(() => countClients(temporary)).toBe(0)
  expect(await callHostApi('GET', 'channels/configured')).toMatchObject({ channels: [] })

  await goTo(page, '/channels')
  await page.getByRole('button', { name: /^WhatsApp/ }).click()
  await button(page, 'Generate QR Code').click()
  await expect(button(page, 'Refresh QR Code')).toBeFocused()
  const picture = await page.getByRole('img', { name: 'Scan QR Code' }).getAttribute('src')
  expect(heard[1]?.data.raw).not.toBe(heard[0]?.data.raw)
  scanWithPhone(read(picture?.replace(/^.*,/, '')), temporary)
  const dialog = page.getByRole('dialog')
  const connecting = dialog.getByText('Connecting to WhatsApp…')
  await expect(connecting).toBeVisible()
  // The phone is paired, so closing the dialog cancels nothing any more.
  await dialog.getByRole('button', { name: 'Close' }).click()
  await expect(dialog).toBeHidden()
  await page.getByRole('button', { name: /^WhatsApp/ }).click()
  await button(page, 'Generate QR Code').click()
  await expect(connecting).toBeVisible()
  await expect(page.getByText('WhatsApp connected', { exact: true })).toBeVisible()
  await expect(dialog).toBeHidden()
  const data = { accountId: 'default' }
  const scanned = { name: 'channel:whatsapp-scanned', data }
  expect(heard.slice(2)).toEqual([scanned, scanned, { name: 'channel:whatsapp-success', data }])
  expect(countClients(temporary)).toBe(0)
  expect(existsSync(join(credentials, 'default', 'creds.json'))).toBe(true)
  // Only the user may read the keys.
  expect(statSync(join(credentials, 'default')).mode & 0o077).toBe(0)
  await startGateway()
  const whatsApp = page.getByRole('listitem').filter({ has: page.getByRole('heading', { name: 'WhatsApp' }) })
  await expect(whatsApp.getByText('Connected', { exact: true })).toBeAttached()
})
