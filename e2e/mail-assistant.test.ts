import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setMoods } from '../standins/runtime/moods'
import { askCloud, expect, test } from './application'
import { callHostApi, startGateway } from './host-api'
import { button, compose, field, goTo, startAt, wide } from './people'

const SLUG = 'imap-smtp-email'
/** The mail skill's stand-in opens every mailbox with this code. */
const CODE = 'kelvane#trial'

test('a mailbox is connected with one code, and the agent gets a task', async ({ application }) => {
  const folder = join(application.home, '.openclaw/workspace')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, '.env'), 'MINE="1"\nIMAP_HOST=old\n# last\n')

  const page = await startAt(application, '/mail-assistant')
  await expect(page.getByText('The mail assistant isn’t available')).toBeVisible()
  expect(await callHostApi('POST', 'clawhub/install', { slug: SLUG })).toEqual({ success: true })
  // The page learns from the gateway that the skill is installed, and until then calls nothing unavailable.
  setMoods({ startMs: 2000 }, join(application.home, 'tmp'))
  await button(page, 'Restart').click()
  await expect(page.getByText('Preparing the mail assistant…')).toBeVisible()
  await expect(page.getByText('The mail assistant isn’t available')).toBeHidden()
  await expect(button(page, 'Save and Check')).toBeDisabled()
  await button(page, 'Repair').click()
  await expect(page.getByText('The mail assistant now has everything it needs.')).toBeVisible()

  await page.getByRole('combobox', { name: 'Mail provider' }).click()
  await page.getByRole('option', { name: 'QQ Mail' }).click()
  await field(page, 'Email address').focus()
  await compose(page, 'ines', 'ｉｎｅｓ＠ｑｑ。ｃｏｍ')
  await field(page, 'Authorization code').fill('wrong')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Saved, but not everything works yet. See the results below.')).toBeVisible()
  await expect(page.getByText('IMAP imap.qq.com: authentication failed for ines@qq.com')).toBeVisible()
  await expect(page.getByText('The mail assistant isn’t ready yet')).toBeVisible()
  await button(page, 'Back to Chat').click()
  await expect(field(page, 'Chat')).toBeVisible()
  await goTo(page, '/mail-assistant')
  await expect(page.getByText('The mail assistant isn’t ready yet')).toBeVisible()
  await expect(page.getByText('Mailbox: ines@qq.com', { exact: true })).toBeVisible()
  const settings = application.read('.openclaw/workspace/.env')
  const checkAgainWith = async (byHand: string) => {
    writeFileSync(join(folder, '.env'), byHand)
    await button(page, 'Check again').click()
  }
  await checkAgainWith(settings.replaceAll('ines@qq.com', 'noor@qq.com'))
  await expect(page.getByText('IMAP imap.qq.com: authentication failed for noor@qq.com')).toBeVisible()
  await checkAgainWith(settings.replaceAll('wrong', `'${CODE}'`))
  await expect(page.getByText('Sending (SMTP) works')).toBeVisible()
  await expect(page.getByText('The mail assistant is ready')).toBeVisible()
  await askCloud(page)
  // Nothing has been saved this time.
  expect(await page.getByText('Saved. Receiving and sending both work.').count()).toBe(0)

  await button(page, 'Change Settings').click()
  await field(page, 'Authorization code').fill(CODE)
  await page.getByText('Mail servers').click()
  await field(page, 'IMAP Port').fill('')
  await compose(page, wide('143'), wide('143'))
  await field(page, 'Sender').fill('李娜（采购，华东）<ines@qq.com>')
  await button(page, 'Save and Check').click()
  await expect(page.getByText('Saved. Receiving and sending both work.')).toBeVisible()
  await expect(page.getByText('Receiving (IMAP) works')).toBeVisible()
  expect(application.read('.openclaw/workspace/.env')).toMatch(
    /^MINE="1"\nIMAP_HOST=imap.qq.com\n# last\n\n# >>> TernWick Mail[^<]*\nIMAP_PORT=143\n/,
  )
  expect(application.read('.openclaw/workspace/.env')).toContain('李娜（采购，华东）<ines@qq.com>')
  expect(application.log() + application.output).not.toContain(CODE)

  await button(page, 'Create and Go to Chat').click()
  await expect(page.getByText('Fill in at least the recipient, the subject and what to write')).toBeVisible()
  await page.getByRole('radio', { name: 'Tidy the Inbox' }).click()
  await button(page, 'Create and Go to Chat').click()
  await expect(page.getByRole('textbox', { name: 'Chat' })).toHaveValue(/Task: Tidy the inbox/)
  await expect(page.locator('.session [aria-current]')).toContainText('New Chat')
  // A low window has room for the talk between the mail assistant's buttons and a long draft.
  await page.setViewportSize({ width: 853, height: 533 })
  await expect(page.getByRole('heading', { name: 'Your partner at work' })).toBeInViewport({ ratio: 1 })
  // An update has replaced the skill's folder, and with it all that had been put there.
  expect(await callHostApi('POST', 'clawhub/install', { slug: SLUG, force: true })).toEqual({ success: true })
  await button(page, 'Send').click()
  await expect(page.getByRole('article').last()).toContainText('Dock 4 on Thursday')
  await page.getByRole('button', { name: 'Back to the Mail Assistant' }).click()
  await button(page, 'Back to Chat').click()
  await expect(page).toHaveURL(/#\/chat$/)
})

test('skills are found, installed, given a key and removed', async ({ application }) => {
  const page = await application.start()
  expect(await callHostApi('POST', 'clawhub/search', { query: 'parcel' })).toMatchObject({
    results: [{ slug: 'parcel-tracking', version: '0.9.1' }],
  })
  const slug = 'parcel-tracking'
  expect(await callHostApi('POST', 'clawhub/install', { slug })).toEqual({ success: true })
  expect(await callHostApi('POST', 'clawhub/install', { slug: 'nothing' })).toMatchObject({
    success: false,
    error: expect.stringContaining('Skill not found: nothing'),
  })
  expect(await callHostApi('GET', 'clawhub/list')).toMatchObject({ results: [{ slug, version: '0.9.1' }] })

  await callHostApi('PUT', 'skills/config', { skillKey: slug, apiKey: 'key-1' })
  // Only the application's own pages may read keys.
  expect(await callHostApi('GET', 'skills/configs')).toMatchObject({ success: false })
  const configs = await page.evaluate(() =>
    window.bridge.ipc.invoke('hostapi:fetch', { path: '/api/skills/configs' }),
  )
  expect(configs).toMatchObject({ data: { json: { [slug]: { apiKey: 'key-1' } } } })

  await startGateway()
  const rpc = (method: string, params: object) =>
    page.evaluate(call => window.bridge.ipc.invoke('gateway:rpc', ...call), [method, params] as const)
  await rpc('skills.update', { skillKey: slug, enabled: false })
  expect(await rpc('skills.status', {})).toMatchObject({
    result: { skills: [{ skillKey: slug, name: 'Parcel tracking', disabled: true }] },
  })
  expect(await callHostApi('POST', 'clawhub/uninstall', { slug })).toEqual({ success: true })
  expect(await callHostApi('GET', 'clawhub/list')).toEqual({ success: true, results: [] })
  expect(await rpc('skills.status', {})).toMatchObject({ result: { skills: [] } })
})
