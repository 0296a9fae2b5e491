import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { PNG } from 'pngjs'
import decodeQR from 'qr/decode.js'
import { countClients, scanWithPhone } from '../standins/runtime/phone'
import { expect, test } from './application'
import { callHostApi, listenToEvents } from './host-api'

/** What a phone reads off the picture. */
const read = (picture = '') => decodeQR(PNG.sync.read(Buffer.from(picture, 'base64')))

test('a phone that scans the code pairs WhatsApp; a cancelled pairing leaves nothing behind', async ({
  application,
}) => {
  await application.start()
  const temporary = join(application.home, 'tmp')
  const credentials = join(application.home, '.openclaw/credentials/whatsapp')
  const heard = await listenToEvents('channel:whatsapp')
  const start = (accountId?: string) => callHostApi('channels/whatsapp/start', { accountId })
  expect(await start('../x')).toMatchObject({ success: false })

  expect(await start('sales')).toEqual({ success: true })
  await expect.poll(() => heard.length).toBe(1)
  expect(countClients(temporary)).toBe(1)
  await callHostApi('channels/whatsapp/cancel', {})
  await expect.poll(() => countClients(temporary)).toBe(0)
  expect(await callHostApi('channels/configured')).toMatchObject({ channels: [] })

  await start()
  await expect.poll(() => heard.length).toBe(2)
  expect(heard[1]?.data.raw).not.toBe(heard[0]?.data.raw)
  scanWithPhone(read(heard[1]?.data.qr), temporary)
  await expect
    .poll(() => heard.slice(2))
    .toEqual([{ name: 'channel:whatsapp-success', data: { accountId: 'default' } }])
  expect(countClients(temporary)).toBe(0)
  expect(existsSync(join(credentials, 'default', 'creds.json'))).toBe(true)
  expect(await callHostApi('gateway/start', {})).toMatchObject({ success: true })
  await expect
    .poll(() => callHostApi('channels/accounts'))
    .toMatchObject({ channels: [{ channelType: 'whatsapp', status: 'connected' }] })
})
