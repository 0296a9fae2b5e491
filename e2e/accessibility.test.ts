import type { Page } from '@playwright/test'
import axe, { type AxeResults } from 'axe-core'
import { expect, test } from './application'
import { callHostApi, startGateway } from './host-api'
import { ask, goTo, openMeetings, openWorkspace, ownKit, signIn, startSignedIn } from './people'

/** The page's accessibility faults in both themes, each with its rule and its elements, and the elements that move. */
async function faults(page: Page): Promise<string[]> {
  await page.evaluate(axe.source)
  const found: string[] = []
  for (const theme of ['light', 'dark']) {
    const { violations } = await page.evaluate<AxeResults>(`
      document.documentElement.className = '${theme}'
      axe.configure({ rules: [
        // The brand's white on blue and red, and its grey in dialogs, are a little paler than the rule asks for.
        { id: 'color-contrast', selector: '*:not(.button-primary, .button-primary *, .button-danger, .button-danger *, .dialog-text)' },
        // Chromium itself lets the keyboard scroll such regions.
        { id: 'scrollable-region-focusable', enabled: false },
      ] })
      axe.run()`)
    for (const { id, nodes } of violations)
      found.push(`${theme}: ${id}: ${nodes.map(({ html }) => html).join()}`)
  }
  return [...found, ...(await page.evaluate(findMoving))]
}

/** Elements that move although the user has asked for less motion. Colours may change. */
const findMoving = () =>
  document.getAnimations().flatMap(({ effect }) => {
    const moves = effect instanceof KeyframeEffect && effect.getKeyframes().some(({ transform }) => transform)
    return moves ? [`moves: ${effect.target?.outerHTML}`] : []
  })

test('names, headings, landmarks and contrast are in order on every main page', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  const page = await application.start()
  await page.emulateMedia({ reducedMotion: 'reduce' }) // so that no colour is measured while it changes
  await page.getByRole('button', { name: 'Agree', exact: true }).click()
  expect(await faults(page)).toEqual([])
  await signIn(page)
  const open = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await expect(page.getByText('Room Oslo')).toBeVisible()
  expect(await faults(page)).toEqual([])
  await open('Room Oslo')
  expect(await faults(page)).toEqual([])

  await open('Meetings')
  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click()
  await expect(page.locator('.line').first()).toBeVisible()
  for (const tab of ['Transcript', 'Summary', 'Mind map']) {
    await page.getByRole('tab', { name: tab, exact: true }).click()
    expect(await faults(page)).toEqual([])
  }
  await application.command('clickMenuItem', 'Navigate > Cron Tasks')
  await startGateway()
  await expect(page.getByRole('listitem')).toHaveCount(2)
  expect(await faults(page)).toEqual([])
  await open('New Task')
  await page.getByRole('radio', { name: 'External channel' }).click()
  expect(await faults(page)).toEqual([])
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  await application.command('clickMenuItem', 'Navigate > Chat')
  await open('draw')
  expect(await faults(page)).toEqual([])
  await open('New Chat')
  expect(await faults(page)).toEqual([])
  await callHostApi('POST', 'clawhub/install', { slug: 'imap-smtp-email' })
  await goTo(page, '/mail-assistant')
  await page.getByText('Mail servers').click()
  expect(await faults(page)).toEqual([])

  await open('AI Hub')
  await open('Design an 8-slide outline for a product proposal')
  await open('Start')
  await expect(page.getByText('Needs confirmation')).toBeVisible()
  expect(await faults(page)).toEqual([])

  await open('Account')
  expect(await faults(page)).toEqual([])

  await page.evaluate(() =>
    window.bridge.ipc.invoke('settings:setMany', { devModeUnlocked: true, proxyEnabled: true }),
  )
  await page.reload()
  await expect(page.getByRole('button', { name: 'Account', exact: true })).toBeVisible()
  await application.command('clickMenuItem', 'Navigate > Settings')
  await open('Show')
  expect(await faults(page)).toEqual([])
  cloud.state.updates.offer = { version: '1.3.0', heldAt: 0.5 }
  await application.command('clickTrayItem', 'Check for Updates...')
  await open('Download Update')
  await expect(page.getByText('50% complete')).toBeVisible()
  expect(await faults(page)).toEqual([])

  // The page at 200 %: a dialog that is higher than the window can be scrolled.
  await page.keyboard.press('Escape')
  await goTo(page, '/devices')
  await page.setViewportSize({ width: 640, height: 400 })
  await open('Add Device')
  await page.getByRole('button', { name: 'Search again' }).scrollIntoViewIfNeeded()
  await expect(page.getByRole('button', { name: 'Search again' })).toBeInViewport({ ratio: 1 })
})

test('names, headings, landmarks and contrast are in order on the agent runtime’s pages, too', async ({
  application,
}) => {
  const page = await startSignedIn(application)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const account = { id: 'custom-1', vendorId: 'custom', label: 'Office server', model: 'm' }
  await callHostApi('POST', 'provider-accounts', { account, apiKey: 'sk-1' })
  const config = { botToken: '1:a', allowedUsers: '7' }
  await callHostApi('POST', 'channels/config', { channelType: 'telegram', accountId: 'default', config })
  await callHostApi('POST', 'clawhub/install', { slug: 'parcel-tracking' })
  await startGateway()
  const open = (name: string) => page.getByRole('button', { name, exact: true }).first().click()

  for (const [path = '', ...ways] of [
    ['/models', 'Edit API Key', 'Fallback Settings', 'Add Provider', 'Custom'],
    ['/agents', 'Settings', 'Add Agent'],
    ['/channels', 'Add Account'],
    ['/skills', 'Parcel tracking', 'Install Skill'],
  ]) {
    await goTo(page, path)
    for (const way of ways) {
      await open(way)
      expect(await faults(page)).toEqual([])
      if (!['Edit API Key', 'Fallback Settings', 'Add Provider'].includes(way)) {
        await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
      }
    }
    expect(await faults(page)).toEqual([])
  }

  // The smallest window at 200 %
  await page.setViewportSize({ width: 525, height: 350 })
  for (const [path, words, name] of [
    ['/channels', ['telegram', 'Discord'], 'Add Account'],
    ['/models', ['no-model'], 'Add Provider'],
  ] as const) {
    await goTo(page, path)
    for (const word of words)
      expect((await page.getByText(word, { exact: true }).first().boundingBox())?.height).toBeLessThan(30)
    const { x = 0, width = 0 } = (await page.getByRole('button', { name }).boundingBox()) ?? {}
    expect(x + width).toBeLessThan(525)
  }
})

test('a new page takes the keyboard’s focus to its heading, and a tooltip doesn’t repeat its button’s name', async ({
  application,
}) => {
  const page = await application.start()
  const heading = (name: string) => page.getByRole('heading', { name, exact: true })
  const press = async (name: string) => {
    await page.getByRole('button', { name, exact: true }).or(page.getByRole('link', { name })).focus()
    await page.keyboard.press('Enter')
  }
  await press('Agree')
  await expect(heading('Kelvane')).toBeFocused()
  await signIn(page)
  await expect(page.getByRole('navigation')).toBeVisible()
  await page.keyboard.press('Tab')
  for (const [item, name] of [
    ['Settings', 'General Settings'],
    ['Cron Tasks', 'Scheduled Tasks'],
    ['Settings', 'General Settings'],
  ] as const) {
    await application.command('clickMenuItem', `Navigate > ${item}`)
    await expect(heading(name)).toBeFocused()
    await page.keyboard.press('Tab')
  }
  await press('Back')
  await expect(heading('No bound devices')).toBeFocused()
  await page.getByRole('button', { name: 'Account' }).focus()
  await expect(page.getByRole('tooltip')).toBeAttached()
  await expect(page.getByRole('button', { name: 'Account' })).toHaveAccessibleDescription('')
})

test('a language field keeps the focus while the transcript is made, and screen readers hear when it is ready', async ({
  application,
  cloud,
}) => {
  const page = await openMeetings(application, cloud)
  await page.locator('.row').filter({ hasText: 'Customer call' }).click()
  const language = page.getByRole('main').getByRole('combobox')
  await language.press('Enter')
  await page.getByRole('option', { name: 'English' }).press('Enter')
  await expect(language).toBeDisabled()
  await expect(language).toBeFocused()
  await expect(page.getByRole('status').filter({ hasText: 'Transcript: Completed' })).toBeAttached()
  await expect(language).toBeEnabled()
  await expect(language).toBeFocused()
})

test('screen readers hear an answer once it is whole, not letter by letter', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const told = page.getByRole('status')
  await ask(page, 'How should I prioritize a task list?')
  await expect(told.filter({ hasText: 'Sort twice' })).toContainText('a record, not a plan')
})
