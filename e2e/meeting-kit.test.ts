import { expect, test } from './application'

test('a page reaches the meeting kit while it is plugged in', async ({ application }) => {
  const page = await application.start()
  const look = () =>
    page.evaluate(async () => ({
      attached: window.usbxu.checkDeviceExist(),
      serialNumber: window.usbxu.getDeviceSN().sn,
      cameras: (await navigator.mediaDevices.enumerateDevices()).filter(({ kind }) => kind === 'videoinput')
        .length,
    }))
  expect(await look()).toEqual({ attached: false, serialNumber: '', cameras: 0 })

  const change = page.evaluate(
    () =>
      new Promise(resolve => navigator.mediaDevices.addEventListener('devicechange', () => resolve('heard'))),
  )
  await application.command('plugKit', { serialNumber: 'KV-7' })
  expect(await change).toBe('heard')
  expect(await look()).toEqual({ attached: true, serialNumber: 'KV-7', cameras: 1 })

  expect(
    await page.evaluate(() => {
      window.usbxu.writeToken('fresh token')
      return {
        triad: window.usbxu.readTripleData(),
        token: window.usbxu.readToken(),
        sign: window.usbxu.generateDeviceSign('a', 'b', 'c'),
        refused: window.usbxu.invoke('get_sn', new Uint8Array(8)).ok,
      }
    }),
  ).toEqual({
    triad: {
      code: 0,
      productID: expect.any(String),
      traidID: expect.any(String),
      secret: expect.any(String),
    },
    token: { code: 0, token: 'fresh token' },
    sign: { salt: 'c', sign: '900150983cd24fb0d6963f7d28e17f72' },
    refused: false,
  })
})
