import type { Page } from '@playwright/test'
import { execFileSync, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { holdBack } from '../standins/cloud/control'
import { meetingNamed } from '../standins/cloud/meetings'
import type { Cloud } from '../standins/cloud/server'
import { deliver, expect, test, type Application } from './application'
import { addNoor, openMeetings, signIn, signOut } from './people'

const TITLE = 'Rotterdam pilot: go or no-go'

/** Opens a sample meeting as its owner, and waits until it can be played. */
async function openMeeting(application: Application, cloud: Cloud, title = TITLE): Promise<Page> {
  const page = await openMeetings(application, cloud)
  await page.locator('.row').filter({ hasText: title }).click()
  await expect(page.getByRole('button', { name: 'play', exact: true })).toBeEnabled()
  return page
}

const downloadButton = (page: Page) => page.getByRole('button', { name: 'Download Export Package' })

/** Chooses what to export and where to. */
async function startExport(application: Application, page: Page, what: string, path: string): Promise<void> {
  await application.command('answerNextDialog', 'save', path)
  await downloadButton(page).click()
  await expect(page.getByRole('dialog', { name: 'Choose what to export' })).toBeVisible()
  await page.getByRole('radio', { name: what }).click()
  await page.getByRole('button', { name: 'Confirm' }).click()
}

async function exportAs(application: Application, page: Page, what: string, path: string): Promise<void> {
  await startExport(application, page, what, path)
  await expect(downloadButton(page)).toBeEnabled({ timeout: 30_000 })
}

const digest = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

/** The digest of the recording as the cloud has it. */
async function originalDigest({ url, state }: Cloud): Promise<string> {
  const { id } = meetingNamed(state.meetings, TITLE)
  const [token = ''] = state.accounts.sessions.keys()
  const address = `${url}/halvik-fennaro/api/recordings/${id}/download`
  return digest(await (await fetch(address, { headers: { access_token: token } })).bytes())
}

interface Export {
  what: string
  file: string
  /** The call of a program that knows nothing of this application and reads the file, and a text that it prints. */
  opened: string[]
  finds: string
}
const EXPORTS: Export[] = [
  {
    what: 'Meeting recording (.wav)',
    file: 'talk.wav',
    opened: ['soxi', '{}'],
    finds: 'Duration       : 00:02:55',
  },
  {
    what: 'Meeting content (Word)',
    file: 'talk.docx',
    opened: ['unzip', '-p', '{}', 'word/document.xml'],
    finds: 'Rotterdam',
  },
  { what: 'Meeting content (PDF)', file: 'talk.pdf', opened: ['pdftotext', '{}', '-'], finds: 'Rotterdam' },
]

for (const { what, file, opened, finds } of EXPORTS) {
  const [program = '', ...words] = opened
  test(`${what} leaves as a file that ${program} opens`, async ({ application, cloud }) => {
    test.skip(spawnSync(program).error !== undefined, `${program} isn't installed here`)
    const page = await openMeeting(application, cloud)
    const path = join(application.home, file)
    await exportAs(application, page, what, path)
    const answer = execFileSync(
      program,
      words.map(word => word.replace('{}', path)),
    )
    expect(answer.toString()).toContain(finds)
  })
}

test('a recording goes on after a broken connection; without a network it resumes when it is saved again', async ({
  application,
  cloud,
}) => {
  const page = await openMeeting(application, cloud)
  const path = join(application.home, 'talk.wav')
  const save = () => exportAs(application, page, 'Meeting recording (.wav)', path)
  const whole = await originalDigest(cloud)

  cloud.control.faults.push({ match: '/download', cutAfterBytes: 1_000_000, times: 2 })
  await save()
  expect(digest(readFileSync(path))).toBe(whole)

  rmSync(path)
  cloud.control.faults.push(
    { match: '/download', cutAfterBytes: 3_000_000 },
    { match: '/download', cut: true, times: 20 },
  )
  await save()
  await expect(page.getByText('Meeting recording download failed')).toBeVisible()
  expect(existsSync(path)).toBe(false)
  const arrived = statSync(`${path}.part`).size
  expect(arrived).toBeGreaterThan(1_000_000)

  cloud.control.faults.length = 0
  await save()
  expect(digest(readFileSync(path))).toBe(whole)
  await expect.poll(application.log).toContain(`"startOffset": ${arrived}`)
})

test('what keeps a file from being saved is told in plain words', async ({ application, cloud }) => {
  const page = await openMeeting(application, cloud)
  await exportAs(application, page, 'Meeting content (PDF)', join(application.home, 'gone/talk.pdf'))
  await expect(page.getByText('Export download failed: The folder no longer exists')).toBeVisible()
  for (const [what, fault, text] of [
    ['Meeting recording (.wav)', { code: 7103 }, 'No recording available'],
    ['Meeting recording (.wav)', { body: '<!doctype html>Busy' }, 'The server didn’t send the whole file'],
    ['Meeting content (Word)', { code: 6002 }, 'Meeting summary not found'],
  ] as const) {
    const path = join(application.home, 'talk')
    cloud.control.faults.push({ match: '/download', ...fault })
    await exportAs(application, page, what, path)
    await expect(page.getByText(text)).toBeVisible()
    expect(existsSync(path)).toBe(false)
  }
})

test('the next user isn’t asked where to save a document of the first', async ({ application, cloud }) => {
  const noor = addNoor(cloud)
  const page = await openMeeting(application, cloud)
  const path = join(application.home, 'talk.docx')
  const answer = holdBack(cloud.control, { match: '/download' })
  await startExport(application, page, 'Meeting content (Word)', path)
  cloud.control.faults.push({ match: 'user/logout', httpStatus: 502, times: 9 }) // the first user's token stays valid
  await signOut(page)
  await signIn(page, noor)
  await deliver(page, answer)
  expect(existsSync(path)).toBe(false)
})

/** Begins to save a recording that doesn't come to its end, and answers the folder with its part file. */
async function saveHalf(application: Application, cloud: Cloud): Promise<string> {
  const page = await openMeeting(application, cloud)
  cloud.control.faults.push(
    { match: '/download', cutAfterBytes: 100_000 },
    { match: '/download', delayMs: 60_000 },
  )
  const folder = join(application.home, 'exports')
  mkdirSync(folder)
  await startExport(application, page, 'Meeting recording (.wav)', join(folder, 'talk.wav'))
  await expect.poll(() => readdirSync(folder)).toEqual(['talk.wav.part'])
  return folder
}

test('a recording that the end of the application breaks off leaves nothing in its folder', async ({
  application,
  cloud,
}) => {
  const folder = await saveHalf(application, cloud)
  await application.quit()
  expect(readdirSync(folder)).toEqual([])
})

test('a part file that can’t be deleted doesn’t keep the application alive', async ({
  application,
  cloud,
}) => {
  const part = join(await saveHalf(application, cloud), 'talk.wav.part')
  rmSync(part)
  mkdirSync(part)
  expect(await application.quit()).toBe(0)
})
