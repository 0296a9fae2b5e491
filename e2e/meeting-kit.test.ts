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

  // The promise stands in an object, so that this call ends when the page listens, not when the event comes.
  const change = await page.evaluateHandle(() => ({
    heard: new Promise(resolve => navigator.mediaDevices.addEventListener('devicechange', resolve)),
  }))
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await change.evaluate(async ({ heard }) => {
    await heard
  })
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

test('a kit that may have changed is not read until it has settled', async ({ application }) => {
  const page = await application.start()
  await application.command('plugKit')
  const serialNumber = () => page.evaluate(() => window.usbxu.getDeviceSN().sn)
  expect(await serialNumber()).not.toBe('')

  // The page reads it as soon as it hears of the change: the kit settles within a moment.
  const change = await page.evaluateHandle(() => ({
    heard: new Promise<unknown>(resolve =>
      window.usbxu.onHotplug(event => resolve({ event, serialNumber: window.usbxu.getDeviceSN().sn })),
    ),
  }))
  await application.command('power', 'resume')
  expect(await change.evaluate(({ heard }) => heard)).toEqual({
    event: { kind: 'changed', source: 'power-resume' },
    serialNumber: '',
  })
  await expect.poll(serialNumber).not.toBe('')
})

test('a kit that hangs stops neither other requests nor the end of the application', async ({
  application,
}) => {
  const page = await application.start()
  const probe = () => page.evaluate(() => window.usbxu.probePresenceAsync({ force: true }))
  await application.command('plugKit')
  expect(await probe()).toMatchObject({ ok: true, exist: true })

  await application.command('changeKit', { delayMs: 600_000 })
  const hanging = probe()
  expect(await page.evaluate(() => window.bridge.ipc.invoke('app:name'))).toBe('Kelvane')
  expect(await hanging).toMatchObject({ ok: false, exist: true, timedOut: true })

  // One call of the service process's and one of the window's own are still hanging when it quits.
  void probe().catch(() => undefined)
  void page.evaluate(() => window.usbxu.invoke('check_device_exist')).catch(() => undefined)
  expect(await application.quit()).toBe(0)
  expect(application.crashLog().trim()).toMatch(/process exit: code=0$/)
})
