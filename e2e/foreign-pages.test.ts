import { chromium } from '@playwright/test'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { findChromium } from '../shell/find-chromium'
import { expect, test } from './application'
import { HOST_API } from './host-api'

const readDirectly = (address: string) =>
  fetch(address).then(
    response => response.status,
    () => 'refused',
  )

test('our own page reaches the local API and the clipboard, a web site in the user’s browser gets nothing', async ({
  application,
}) => {
  const own = await application.start()
  const settings = await own.evaluate(() =>
    window.bridge.ipc.invoke('hostapi:fetch', { path: '/api/settings' }),
  )
  expect(settings).toMatchObject({ ok: true, data: { status: 200, json: { theme: 'light' } } })
  expect(await own.evaluate(readDirectly, `${HOST_API}/logs/dir`)).toBe(200)
  await own.evaluate(() => navigator.clipboard.writeText('copied')) // fails when it isn't allowed

  const site = createServer((_request, response) => response.end('<!doctype html>')).listen(0, '127.0.0.1')
  const browser = await chromium.launch({
    executablePath: findChromium() ?? '',
    args: ['--no-sandbox', '--host-resolver-rules=MAP *.example 127.0.0.1'],
  })
  try {
    const page = await browser.newPage()
    await page.goto(`http://site.example:${(site.address() as AddressInfo).port}`)
    for (const path of ['/settings', '/logs/dir', '/auth/session']) {
      expect(await page.evaluate(readDirectly, `${HOST_API}${path}`)).toBe('refused')
    }
    // The site's name, with the API's port, leads to the API itself.
    const rebound = await page.goto('http://site.example:13210/api/auth/session')
    expect(rebound?.status()).toBe(403)
  } finally {
    await browser.close()
    site.close()
  }
})
