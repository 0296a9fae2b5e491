import type { Locator, Page } from '@playwright/test'
import { join } from 'node:path'
import { setMoods } from '../standins/runtime/moods'
import { expect, test } from './application'
import { startGateway } from './host-api'
import { button, section, startSignedIn } from './people'

/** As people do it: what the first click has opened is there before the second one. */
const doubleClick = (page: Page, target: Locator, position?: { x: number; y: number }) =>
  clickOften(page, target, 2, position)

async function clickOften(
  page: Page,
  target: Locator,
  times: number,
  position?: { x: number; y: number },
): Promise<void> {
  await target.scrollIntoViewIfNeeded()
  const { x = 0, y = 0, width = 0, height = 0 } = (await target.boundingBox()) ?? {}
  const at = position ?? { x: width / 2, y: height / 2 }
  await page.mouse.move(x + at.x, y + at.y)
  for (let clickCount = 1; clickCount <= times; clickCount++) {
    await page.mouse.down({ clickCount })
    await page.mouse.up({ clickCount })
    await page.waitForTimeout(150)
  }
}

test('the second half of a double click presses nothing that has taken the first one’s place', async ({
  application,
}) => {
  const page = await startSignedIn(application)
  await startGateway()
  await application.command('clickMenuItem', 'Navigate > Cron Tasks')
  // The form's schedules lie above this task.
  await doubleClick(page, page.getByRole('listitem').filter({ hasText: 'Supplier digest' }))
  await expect(page.getByRole('radio', { name: 'Monthly (1st at 9am)' })).toBeChecked()
  // The same control takes both clicks: this task stays paused, and a word is marked.
  const enabled = page.getByRole('dialog').getByRole('switch')
  await doubleClick(page, enabled)
  await expect(enabled).not.toBeChecked()
  const message = page.getByRole('textbox', { name: 'Message / Prompt' })
  await message.fill('Digest of suppliers')
  await doubleClick(page, message, { x: 20, y: 16 })
  await page.keyboard.type('List')
  await expect(message).toHaveValue(/^List ?of suppliers$/)
  await button(page, 'Cancel').click()

  await application.command('clickMenuItem', 'Navigate > Chat')
  const composer = page.getByRole('textbox', { name: 'Chat' })
  await expect(page.getByText('Dock 4 is free for eleven hours')).toBeVisible()
  setMoods({ wordMs: 200 }, join(application.home, 'tmp'))
  await composer.fill('Which dock is free?')
  await doubleClick(page, button(page, 'Send'))
  await expect(page.getByText('You said: Which dock is free?')).toBeVisible()
  await composer.fill('Half a sent')
  await doubleClick(page, button(page, 'Stop'))
  await expect(button(page, 'Send')).toBeVisible()
  await expect(composer).toHaveValue('Half a sent')

  // Somebody who removes one file after the other goes on clicking at the same place. Only the second click is lost.
  await composer.evaluate(field => {
    const data = new DataTransfer()
    for (const name of ['a.md', 'b.md', 'c.md', 'd.md', 'e.md', 'f.md']) data.items.add(new File(['x'], name))
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData: data, bubbles: true, cancelable: true }))
  })
  await expect(page.getByRole('button', { name: /^Remove file/ })).toHaveCount(6)
  await clickOften(page, button(page, 'Remove file a.md'), 4)
  await expect(page.getByRole('button', { name: /^Remove file/ })).toHaveCount(3)

  // The page hears only the second half when the first one has brought its window to the front.
  await page.evaluate(() => window.dispatchEvent(new Event('blur')))
  await section(page, 'Devices').hover()
  await page.mouse.down({ clickCount: 2 })
  await page.mouse.up({ clickCount: 2 })
  await expect(page).toHaveURL(/#\/devices$/)
})
