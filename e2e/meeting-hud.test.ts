import type { Page } from '@playwright/test'
import { expect, test, type Application } from './application'
import { button, clickToClose, goTo, pickLanguage, startMeeting } from './people'

const windowsOf = async (application: Application) =>
  (await application.state()).windows.map(({ minimized, alwaysOnTop }) => ({ minimized, alwaysOnTop }))

const MAIN_ALONE = [{ minimized: false, alwaysOnTop: false }]
const HUD_INSTEAD_OF_MAIN = [
  { minimized: true, alwaysOnTop: false },
  { minimized: false, alwaysOnTop: true },
]

/** Where the screen ends for windows. */
const SCREEN_BOTTOM = 1040
const SCREEN_WIDTH = 1920

let page: Page
let hud: Page

test.beforeEach(async ({ application, cloud }) => {
  page = await startMeeting(application, cloud)
  await button(page, 'Open floating window').click()
  hud = await application.page('#/meeting-hud')
  await expect.poll(() => windowsOf(application)).toEqual(HUD_INSTEAD_OF_MAIN)
})

test('the floating window shows what is said, changes languages and microphone, and gives the page back', async ({
  application,
  cloud,
}) => {
  await expect(hud.getByText('Recording…')).toBeVisible()
  const words = hud.getByText(/^(Good morning|I'd move it|Agreed on)/)
  await expect(words).toBeVisible()

  await button(hud, 'Enable translation').click()
  await expect(button(hud, 'Disable translation')).toBeVisible()
  await hud.goBack() // the mouse has a button for that
  await expect(words).toBeVisible()
  await hud.getByTestId('meeting-hud-translation-target-lang').click()
  await hud.getByRole('menuitemradio', { name: 'Italiano' }).click()
  await expect(hud.getByTestId('meeting-hud-last-line-translation')).toContainText('[it]')

  await button(hud, 'Select Microphone').click()
  await hud.getByRole('menuitemradio', { name: 'Fake Audio Input 2' }).click()
  await button(hud, 'Select Microphone').click()
  await expect(hud.getByRole('menuitemradio', { checked: true })).toHaveText('Fake Audio Input 2')
  await hud.keyboard.press('Escape')

  await clickToClose(button(hud, 'Restore'))
  await expect.poll(() => windowsOf(application)).toEqual(MAIN_ALONE)
  const translation = page.getByRole('tab', { name: 'Translation' })
  await expect(translation).toHaveAttribute('aria-selected', 'true')
  await expect(button(page, 'Open floating window')).toBeVisible()
  // The recording may have to open the microphone again.
  const microphone = () => navigator.permissions.query({ name: 'microphone' }).then(({ state }) => state)
  expect(await page.evaluate(microphone)).toBe('granted')
  await goTo(page, '/settings')
  await expect(translation).toBeHidden()
  await goTo(page, '/meetings')
  await expect(translation).toHaveAttribute('aria-selected', 'true')
  expect([...cloud.state.live.values()].map(({ meeting }) => meeting.isRecording)).toEqual([true])
})

test('the floating window disappears with the main window’s return, and comes back where it was put, ready to translate', async ({
  application,
}) => {
  await application.command('moveWindow', 2, 40, 50)
  await application.command('restoreWindow', 1)
  await expect.poll(() => windowsOf(application)).toEqual(MAIN_ALONE)

  // The page has a button that starts a translation into the spoken language. The floating window needs none.
  await page.getByRole('tab', { name: 'Translation' }).click()
  await pickLanguage(page, 'English')
  await page.getByRole('tab', { name: 'Summary' }).click()
  await page.getByRole('tab', { name: 'Translation' }).click()
  await button(page, 'Open floating window').click()
  await expect.poll(() => windowsOf(application)).toEqual(HUD_INSTEAD_OF_MAIN)
  expect((await application.state()).windows[1]?.bounds).toMatchObject({ x: 40, y: 50 })
  hud = await application.page('#/meeting-hud')
  await button(hud, 'Disable translation').click()
  await button(hud, 'Enable translation').click()
  await expect(hud.getByTestId('meeting-hud-last-line-translation')).toBeVisible()
  await application.command('restoreFullScreenWindow', 1)
  await expect.poll(() => windowsOf(application)).toEqual(MAIN_ALONE)
})

test('the floating window moves up as far as it needs to grow, and back, and has room for an enlarged page', async ({
  application,
}) => {
  const edges = async () => {
    const { y = 0, height = 0 } = (await application.state()).windows[1]?.bounds ?? {}
    return { top: y, bottom: y + height }
  }
  const nearTheEnd = SCREEN_BOTTOM - 160
  await application.command('moveWindow', 2, 40, nearTheEnd)

  await button(hud, 'Enable translation').click()
  await expect.poll(async () => (await edges()).top).toBeLessThan(nearTheEnd)
  const larger = await edges()
  expect(larger.bottom).toBe(SCREEN_BOTTOM)

  // A list needs room too, but only after the press that opens it: it would be released over an entry.
  await hud.getByTestId('meeting-hud-translation-target-lang').hover()
  await hud.mouse.down()
  await expect(hud.getByRole('menu')).toBeVisible()
  expect(await edges()).toEqual(larger)
  await hud.mouse.up()
  await expect.poll(async () => (await edges()).top).toBeLessThan(larger.top)
  await hud.keyboard.press('Escape')

  await button(hud, 'Disable translation').click()
  await expect.poll(async () => (await edges()).top).toBe(nearTheEnd)

  // Long names of languages can make the panel as wide as the window may become. A list then still gets room below it.
  await hud.locator('.hud-panel').evaluate(panel => panel.style.setProperty('--widest', '972px'))
  await hud.getByTestId('meeting-hud-audio-lang').click()
  await expect.poll(async () => (await edges()).top).toBeLessThan(nearTheEnd)
  await hud.keyboard.press('Escape')
  await expect.poll(async () => (await edges()).top).toBe(nearTheEnd)

  // An enlarged page needs a larger window, also if the main window's page was enlarged before.
  for (let step = 0; step < 5; step++) await application.command('clickMenuItem', 'View > Zoom In')
  await expect(button(hud, 'Restore')).toBeInViewport({ ratio: 1 })
  await clickToClose(button(hud, 'Restore'))
  await button(page, 'Open floating window').click()
  hud = await application.page('#/meeting-hud')
  await expect(button(hud, 'Restore')).toBeInViewport({ ratio: 1 })

  // The window grows no further than the screen: its page wraps.
  for (let step = 0; step < 15; step++) await application.command('clickMenuItem', 'View > Zoom In')
  await expect.poll(async () => (await application.state()).windows[1]?.bounds.width).toBe(SCREEN_WIDTH)
  await expect(button(hud, 'Restore')).toBeInViewport({ ratio: 1 })
})

test('the meeting can be ended from the floating window', async ({ application }) => {
  await clickToClose(button(hud, 'End meeting'))
  await expect.poll(() => windowsOf(application)).toEqual(MAIN_ALONE)
  await expect(page.getByText('Meeting ended. Record saved.')).toBeVisible()
  await expect(button(page, 'Start New Meeting')).toBeEnabled()
})

test('a meeting that ends by itself brings the main window back', async ({ application }) => {
  await application.command('unplugKit')
  await expect.poll(() => windowsOf(application)).toEqual(MAIN_ALONE)
  await expect(page.getByText('Device offline. Meeting ended automatically.')).toBeVisible()
})

test('a script that gets into a page doesn’t run, in neither window', async () => {
  for (const window of [page, hud]) {
    const ran = await window.evaluate(async () => {
      const script = document.createElement('script')
      script.textContent = 'document.title = "inline"'
      document.body.append(script)
      const picture = new Image()
      picture.setAttribute('onerror', 'document.title = "attribute"')
      document.body.append(picture)
      const refused = new Promise(resolve =>
        addEventListener('securitypolicyviolation', resolve, { once: true }),
      )
      picture.src = 'data:,'
      await refused
      return document.title
    })
    expect(ran).toBe('Kelvane')
  }
})
