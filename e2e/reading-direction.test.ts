import type { Locator } from '@playwright/test'
import { meetingNamed } from '../standins/cloud/meetings'
import { mindMapJson } from '../standins/cloud/meetings-texts'
import { expect, test } from './application'
import { callHostApi, startGateway } from './host-api'
import { ask, button, goTo, openMeetings, section } from './people'

const NAME = 'اجتماع 2025 (Kelvane).'
const TEXT_WITH_CODE = `شغّل \`{ ./run.sh; }\` أولًا.

- شغّل \`{ ./run.sh; }\`:

  \`\`\`
  {
    ./run.sh;
  }
  \`\`\`

> شغّل:
>
> \`\`\`
> {
>   ./run.sh;
> }
> \`\`\`

| الأمر |
|---|
| \`{ ./run.sh; }\` |
`

/** Words of a text in the order in which they stand on the page, from left to right. */
const fromLeft = (text: Locator, ...words: string[]) =>
  text.evaluate((element, wanted) => {
    const placeOf = (word: string) => {
      const nodes = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
      const range = document.createRange()
      while (nodes.nextNode()) {
        const at = nodes.currentNode.nodeValue?.indexOf(word) ?? -1
        if (at < 0) continue
        range.setStart(nodes.currentNode, at)
        range.setEnd(nodes.currentNode, at + word.length)
        return range.getBoundingClientRect().left
      }
      throw new Error(`There is no "${word}" in "${element.textContent}"`)
    }
    return wanted.toSorted((one, other) => placeOf(one) - placeOf(other))
  }, words)

test('an Arabic name is read from the right wherever it stands, also within an English sentence', async ({
  application,
  cloud,
}) => {
  const meeting = meetingNamed(cloud.state.meetings, 'Rotterdam')
  meeting.name = NAME
  for (const { mindMap } of meeting.intel.values()) mindMap.content = mindMapJson(`${NAME}\n  ${NAME}`)
  const page = await openMeetings(application, cloud)
  const isReadFromRight = async (text: Locator) =>
    expect
      .soft(await fromLeft(text, 'اجتماع', '2025', 'Kelvane', '.'), String(text))
      .toEqual(['.', 'Kelvane', '2025', 'اجتماع'])

  const row = page.locator('.row-title').filter({ hasText: NAME })
  await isReadFromRight(row)
  await row.click()
  await isReadFromRight(page.getByRole('heading', { name: NAME }))
  await page.getByRole('tab', { name: 'Mind map' }).click()
  await isReadFromRight(page.getByRole('main').getByText(NAME).last())
  await section(page, 'AI Hub').click()
  await ask(page, NAME)
  await isReadFromRight(page.getByRole('article').getByText(NAME).first())

  await startGateway()
  const account = { id: 'custom-1', vendorId: 'custom', label: NAME, model: 'm' }
  await callHostApi('POST', 'provider-accounts', { account, apiKey: 'sk-1' })
  await goTo(page, '/models')
  await page.locator('.entry').filter({ hasText: NAME }).hover()
  await button(page, 'Delete Provider').click()
  const question = page.getByRole('dialog').getByText(/^Delete "/)
  expect(await fromLeft(question, 'Delete', 'اجتماع', '2025', 'Kelvane', '?')).toEqual([
    'Delete',
    'Kelvane',
    '2025',
    'اجتماع',
    '?',
  ])
})

test('code in an Arabic text is read from the left, and so are its lines: summary and answer', async ({
  application,
  cloud,
}) => {
  const { intel } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  for (const { summary } of intel.values()) summary.content = `## الأوامر\n${TEXT_WITH_CODE}`
  const page = await openMeetings(application, cloud)
  const expectCodeFromLeft = async (text: Locator) => {
    const codes = text.getByRole('code')
    await expect(codes).toHaveCount(5)
    for (const code of await codes.all())
      expect.soft(await fromLeft(code, '{', '.', 'run', ';'), String(code)).toEqual(['{', '.', 'run', ';'])
  }

  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click()
  await page.getByRole('tab', { name: 'Summary' }).click()
  await expectCodeFromLeft(page.getByRole('main'))
  await section(page, 'AI Hub').click()
  cloud.control.faults.push({ match: '/ask', answer: TEXT_WITH_CODE })
  await ask(page, NAME)
  await expectCodeFromLeft(page.getByRole('article').last())
})

test('a letter that is read from the right finds its language in a menu', async ({ application, cloud }) => {
  const page = await openMeetings(application, cloud)
  await page.locator('.row').filter({ hasText: 'Customer call' }).click()
  await page.getByRole('main').getByRole('combobox').press('Enter')
  await expect(page.getByRole('option').first()).toBeFocused()
  await page.getByRole('listbox').dispatchEvent('keydown', { key: 'ا' })
  await expect(page.getByRole('option', { name: 'العربية' })).toBeFocused()
})
