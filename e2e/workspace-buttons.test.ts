import { holdBack } from '../standins/cloud/control'
import { expect, test } from './application'
import { ask, button, composer, openWorkspace } from './people'

test('what stands beside an error or an answer is asked again, whatever was asked since', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  const last = page.getByRole('article').last()
  cloud.control.faults.push({ match: '/ask', errorKind: 'empty' })
  cloud.control.faults.push({ match: '/ask', errorKind: 'generate_fail' })
  await ask(page, 'What about the elephants?')
  await expect(button(page, 'Widen the time range')).toBeEnabled()
  await ask(page, 'How should I prioritize a task list?')
  await expect(button(page, 'Retry')).toBeEnabled()
  await ask(page, "Help me plan today's work")
  await expect(last).toContainText('a day has room')
  await expect(button(page, 'Regenerate')).toBeEnabled()

  await button(page, 'Widen the time range').click()
  await expect(composer(page)).toHaveValue('What about the elephants?')
  await button(page, 'Files').click()
  const takeFile = holdBack(cloud.control, { match: '/files' })
  const file = {
    name: 'a.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('Two trainers come from Antwerp.'),
  }
  await page.locator('input[type=file]').setInputFiles(file)
  await expect(page.getByText('Uploading')).toBeVisible()
  for (const name of ['Regenerate', 'Retry']) await expect(button(page, name)).toBeDisabled()
  takeFile()
  await button(page, 'Remove file a.txt').click()
  await button(page, 'Retry').click()
  await expect(last).toContainText('Sort twice')

  await expect(button(page, 'Regenerate')).toBeEnabled()
  await ask(page, 'Write the weekly report.')
  await expect(button(page, 'Start')).toBeEnabled()
  await expect(button(page, 'Regenerate')).toBeHidden()
})

test('a failed task is tried again or cancelled without harm to the finished one', async ({
  application,
  cloud,
}) => {
  const page = await openWorkspace(application, cloud)
  await ask(page, 'Write the weekly report and make 6 slides.')
  await expect(button(page, 'Start')).toBeEnabled()
  cloud.state.meetings.failingJobs = 1
  await button(page, 'Start').click()
  await button(page, 'Choose theme and generate').click()
  await button(page, 'Generate with this theme').click()
  await expect(page.getByRole('link', { name: 'Download Presentation' })).toBeVisible()

  cloud.control.faults.push({ match: '/tasks/confirm', httpStatus: 502 })
  await button(page, 'Retry').click()
  await expect(page.getByText('The tasks failed. Please retry.')).toHaveCount(1)
  await expect(page.getByText('Completed')).toBeVisible()
  await button(page, 'Retry').click()
  await expect(button(page, 'Generate')).toBeEnabled()
  await expect(page.getByRole('article')).toHaveCount(2)

  cloud.control.faults.push({ match: '/report/confirm', httpStatus: 502 })
  await button(page, 'Generate').click()
  await expect(button(page, 'Retry')).toBeEnabled()
  await button(page, 'Cancel').click()
  await expect(page.getByText('Cancelled')).toBeVisible()
  await expect(button(page, 'Retry')).toBeHidden()
  await page.reload()
  await expect(page.getByText('Cancelled')).toBeVisible()
  await expect(button(page, 'Retry')).toBeHidden()
})
