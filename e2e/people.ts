import { expect, type Locator, type Page } from '@playwright/test'
import { SAMPLE_ACCOUNT, type Account } from '../standins/cloud/accounts'
import type { BoundDevice } from '../standins/cloud/devices'
import type { Cloud } from '../standins/cloud/server'
import type { Application } from './application'

export const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

export const field = (page: Page, name: string) => page.getByRole('textbox', { name })

/** An entry of a list, by its title. */
export const entry = (page: Page, name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name, exact: true }) })

/** A section's button on the rail. */
export const section = (page: Page, name: string) =>
  page.getByRole('navigation').getByRole('button', { name, exact: true })

/** Clicks a button that closes its own window, which may be gone before Playwright has finished the click. */
export async function clickToClose(closing: Locator): Promise<void> {
  const click = closing.click().catch((error: unknown) => {
    if (!String(error).includes('has been closed')) throw error
  })
  // The next window of its kind would be taken for this one as long as this one is there.
  await Promise.all([closing.page().waitForEvent('close'), click])
}

export const kitNamed = (serialNumber: string): BoundDevice => ({
  deviceId: serialNumber,
  deviceSn: serialNumber,
  productId: 'KV-C20',
  deviceType: 'ipc',
  deviceName: 'Room Oslo',
  deviceToken: `token-of-${serialNumber}`,
})

/** Binds a meeting kit to the sample account, which without one could open no meetings. */
export function ownKit({ state }: Cloud, serialNumber = 'KV-7'): BoundDevice {
  const owner = state.accounts.accounts.get(SAMPLE_ACCOUNT.email)
  const kit = kitNamed(serialNumber)
  state.devices.bound.set(owner?.userId ?? '', [kit])
  return kit
}

/** Adds the account of a second user of this computer. */
export function addNoor({ state }: Cloud): Account {
  const noor = { userId: 'noor', email: 'noor@kelvane.test', password: 'Welcome2!', username: 'Noor' }
  const account = { ...noor, mobile: '', avatarUrl: '' }
  state.accounts.accounts.set(noor.email, account)
  return account
}

/** Signs in through the dialog, as on any start but the first. */
export async function signIn(page: Page, { email, password } = SAMPLE_ACCOUNT): Promise<void> {
  await page.getByRole('textbox', { name: 'Email', exact: true }).fill(email)
  await page.getByRole('textbox', { name: 'Password', exact: true }).fill(password)
  await button(page, 'Sign In').click()
}

/** Presses the mouse's button for "back". */
export async function pressBack(page: Page): Promise<void> {
  const debugging = await page.context().newCDPSession(page)
  for (const type of ['mousePressed', 'mouseReleased'] as const)
    await debugging.send('Input.dispatchMouseEvent', { type, x: 60, y: 20, button: 'back', clickCount: 1 })
}

/** Types a word with an input method: `typed` grows letter by letter, then `word` takes its place. */
export async function compose(page: Page, typed: string, word: string): Promise<void> {
  const debugging = await page.context().newCDPSession(page)
  for (let end = 1; end <= typed.length; end++) {
    const text = typed.slice(0, end)
    await debugging.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end })
  }
  await debugging.send('Input.insertText', { text: word })
}

/** Latin letters, digits and signs as Asian input methods type them when they are set to wide ones. */
export const wide = (text: string): string =>
  text.replace(/[!-~]/g, sign => String.fromCharCode(sign.charCodeAt(0) + 0xfee0))

export async function signOut(page: Page): Promise<void> {
  await button(page, 'Account').click()
  await button(page, 'Sign Out').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Sign Out' }).click()
}

/** The first start of somebody who has an account: agrees to the policies and signs in. */
export async function startSignedIn(application: Application): Promise<Page> {
  const page = await application.start()
  await button(page, 'Agree').click()
  await signIn(page)
  // Before, the page would leave every other address for its first one, which it already has.
  await expect(page.getByRole('navigation')).toBeVisible()
  return page
}

export const goTo = (page: Page, path: string) =>
  page.evaluate(address => void (location.hash = address), path)

/** Signs in to the sample account and opens a page to which the first page has no button. */
export async function startAt(application: Application, path: string): Promise<Page> {
  const page = await startSignedIn(application)
  await goTo(page, path)
  return page
}

/** Signs in to the sample account and opens its meetings. */
export async function openMeetings(application: Application, cloud: Cloud): Promise<Page> {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await section(page, 'Meetings').click()
  return page
}

/** Picks a language in the open tab of a meeting. */
export async function pickLanguage(page: Page, name: string): Promise<void> {
  await page.getByRole('main').getByRole('combobox').click()
  await page.getByRole('option', { name }).click()
}

/** Plugs in the user's kit and starts a meeting. The names of the buttons are those of the user's interface. */
export async function recordMeeting(
  application: Application,
  page: Page,
  [start = '', ...questions]: string[] = ['Start New Meeting', 'Allow', 'Got it'],
): Promise<void> {
  await application.command('plugKit', { serialNumber: 'KV-7' })
  await button(page, start).first().click()
  for (const name of questions) {
    await page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
  }
}

/** Signs in to the sample account and starts a meeting. `change` runs in the page before the meeting starts. */
export async function startMeeting(
  application: Application,
  cloud: Cloud,
  change?: () => void,
): Promise<Page> {
  ownKit(cloud)
  const page = await startSignedIn(application)
  if (change) await page.evaluate(change)
  await section(page, 'Meetings').click()
  await recordMeeting(application, page)
  return page
}

/** Signs in to the sample account and opens its conversation with the assistant. */
export async function openWorkspace(application: Application, cloud: Cloud): Promise<Page> {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await section(page, 'AI Hub').click()
  await expect(page.getByText("Hi, I'm your AI Hub assistant")).toBeVisible()
  return page
}

export const composer = (page: Page) => page.getByRole('textbox', { name: 'Ask anything' })

export async function ask(page: Page, text: string): Promise<void> {
  await composer(page).fill(text)
  await composer(page).press('Enter')
}

/** Picks meetings for the next question to the assistant. */
export async function tickMeetings(page: Page, ...names: string[]): Promise<void> {
  await page
    .getByRole('button', { name: /^(Meetings|References · \d+ meetings?)$/ })
    .last()
    .click()
  for (const name of names) await page.getByRole('checkbox', { name }).check()
  await button(page, 'Done').click()
}
