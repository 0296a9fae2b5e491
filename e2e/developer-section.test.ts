import type { Page } from '@playwright/test'
import { execSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, type Application } from './application'
import { callHostApi, startGateway } from './host-api'
import { button, goTo, startSignedIn } from './people'

/** Unlocks the section, which no page can do, and opens it. */
async function openDeveloperSection(application: Application, env?: Record<string, string>): Promise<Page> {
  await expect(button(await startSignedIn(application), 'Account')).toBeVisible()
  await callHostApi('PUT', 'settings/devModeUnlocked', { value: true })
  await application.quit()
  const page = await application.start(env)
  // The start itself leads to a page, and would do so after `goTo`.
  await expect(button(page, 'Account')).toBeVisible()
  await goTo(page, '/settings')
  await expect(page.getByRole('heading', { name: 'Developer' })).toBeVisible()
  return page
}

/** Writes a file into the agent runtime's folder. */
function writeRuntimeFile({ home }: Application, folder: string, name: string, content: object): void {
  mkdirSync(join(home, '.openclaw', folder), { recursive: true })
  writeFileSync(join(home, '.openclaw', folder, name), JSON.stringify(content))
}

test('the section has the gateway’s token, a command that works, and a doctor that mends', async ({
  application,
}) => {
  const page = await openDeveloperSection(application)
  await button(page, 'Load').click()
  const { gatewayToken } = JSON.parse(application.read('config/Kelvane/settings.json')) as Record<
    string,
    string
  >
  await expect(page.getByRole('textbox', { name: 'Gateway Token' })).toHaveValue(gatewayToken ?? '')

  const command = await page.getByRole('textbox', { name: 'OpenClaw CLI' }).inputValue()
  expect(execSync(`${command} --version`, { encoding: 'utf8' })).toBe('0.1.0\n')

  await startGateway()
  const config = JSON.parse(application.read('.openclaw/openclaw.json')) as object
  writeRuntimeFile(application, '', 'openclaw.json', { ...config, colour: 'blue' })
  await button(page, 'Run Doctor').click()
  await expect(page.getByText('Issues Found')).toBeVisible()
  await expect(page.getByText('Unrecognized key: "colour"')).toBeVisible()
  await button(page, 'Run Doctor Fix').click()
  await expect(page.getByText('Fixed', { exact: true })).toBeVisible()
  await expect.poll(() => callHostApi('GET', 'gateway/status')).toMatchObject({ state: 'running' })
  expect(JSON.parse(application.read('.openclaw/openclaw.json'))).toEqual({
    ...config,
    skills: { entries: {} },
  })

  await page.getByRole('link', { name: 'Account' }).click()
  await page.getByRole('link', { name: 'General Settings' }).click()
  await expect(page.getByText('Fixed', { exact: true })).toBeVisible()
})

test('without a runtime the section says so, and the rest of the application works', async ({
  application,
}) => {
  const empty = join(application.home, 'empty')
  mkdirSync(empty)
  const page = await openDeveloperSection(application, { TERNWICK_REPO_ROOT: empty })
  await expect(page.getByPlaceholder('The agent runtime isn’t installed.')).toBeVisible()
  await button(page, 'Run Doctor').click()
  // In the toast, and below the doctor.
  await expect(page.getByText('The agent runtime isn’t installed.', { exact: true })).toHaveCount(2)
  expect(await callHostApi('POST', 'gateway/start')).toMatchObject({
    success: false,
    error: expect.stringContaining('OpenClaw package not found at'),
  })
  await page.getByRole('link', { name: 'Back' }).click()
  await expect(button(page, 'Add Device')).toBeVisible()
})

const device = (requestId: string, displayName: string) => ({
  ...{ requestId, displayName, deviceId: `device-${requestId}`, clientId: 'phone', clientMode: 'node' },
  ...{ role: 'node', scopes: ['operator.read'] },
})

test('devices that want to pair are shown one after the other, on every page', async ({ application }) => {
  const pending = [device('1', 'Mira’s phone'), device('2', 'An old tablet')]
  writeRuntimeFile(application, 'devices', 'pairings.json', { paired: [], pending })
  const page = await startSignedIn(application)
  const title = page.getByText('Pairing Authorization Required')
  await expect(title).toBeHidden()
  await startGateway()
  await expect(title).toHaveText('Pairing Authorization Required (2 pending)')
  await expect(page.getByText('Device: Mira’s phone · Permissions: operator.read')).toBeVisible()
  await button(page, 'Approve').click()
  await expect(page.getByText('Device: An old tablet')).toBeVisible()
  await button(page, 'Reject').click()
  await expect(title).toBeHidden()
  const { paired, pending: left } = JSON.parse(application.read('.openclaw/devices/pairings.json'))
  expect(paired).toContain('device-1')
  expect(paired).not.toContain('device-2')
  expect(left).toEqual([])
})

test('in diagnostic mode the page asks the gateway itself, and the service process when that fails', async ({
  application,
}) => {
  const page = await openDeveloperSection(application)
  await page.getByRole('switch', { name: 'WS Diagnostic Mode' }).click()
  const attempts: string[] = []
  page.on('console', message => {
    const [, event, payload] = /^\[ui-metric\] (api\.request\S*) (.*)/.exec(message.text()) ?? []
    if (!payload) return
    const { channel, transport, message: why = 'ok' } = JSON.parse(payload)
    if (event && channel === 'gateway:rpc') attempts.push(`${transport}: ${why}`)
  })
  await startGateway()
  // The gateway lets in only who signs the connection, and answers no requests over HTTP.
  await expect
    .poll(() => attempts)
    .toEqual([
      'ws: Gateway WS connect failed: INVALID_REQUEST: protocol mismatch',
      'http: Not Found',
      'ipc: ok',
    ])
})
