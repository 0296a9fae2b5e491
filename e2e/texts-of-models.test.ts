import type { Locator } from '@playwright/test'
import { meetingNamed } from '../standins/cloud/meetings'
import { expect, test } from './application'
import { ask, button, openMeetings, section } from './people'

const TEXT = `会议时间：4月8日上午10点
参会人员：张伟、李娜

1、**预算上限：**两百万元，工期5~7天，费用10~15万元
2、详见www.plan.example/a，谢谢

| 任务 | 负责人 | 状态 | 部门 | 说明 |
|---|---|---|---|---|
| 冷库改造工程 | 张伟<br>李娜 | 进行中 | 供应链管理中心 | ${'由Mira用OpenClaw写说明'.repeat(12)} |

- الميزانية 1,200 € (Kelvane Pro).
- Kelvane Pro 😀
`

/** Where an element's words end at the right: once for each line, if they have one style and one direction. */
const endsOf = (words: Locator) =>
  words.evaluate(element => {
    const range = document.createRange()
    range.selectNodeContents(element)
    return [...range.getClientRects()].flatMap(({ width, right }) => (width > 0 ? [right] : []))
  })

async function expectReadable(text: Locator): Promise<void> {
  await expect(text.getByText('预算上限：', { exact: true })).toHaveCSS('font-weight', '600')
  await expect(text).toContainText('工期5~7天，费用10~15万元')
  await expect(text.getByRole('link')).toHaveText('www.plan.example/a')
  expect(await endsOf(text.getByText('参会人员'))).toHaveLength(2)

  const cells = text.getByRole('row').last().getByRole('cell')
  for (const [index, lines] of [1, 2, 1, 2].entries())
    expect(await endsOf(cells.nth(index))).toHaveLength(lines)
  expect((await endsOf(cells.last())).length).toBeGreaterThan(2)

  const { x = 0, width = 0 } = (await text.getByRole('list').boundingBox()) ?? {}
  for (const point of await text.getByRole('listitem').all())
    expect(Math.max(...(await endsOf(point)))).toBeGreaterThan(x + width - 30)
}

test('a Chinese text with an Arabic list is read as it was written: summary, answer and chat', async ({
  application,
  cloud,
}) => {
  const { intel } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  for (const { summary } of intel.values()) summary.content = `会议纪要：产品周会\n\n${TEXT}`
  const coldStore = meetingNamed(cloud.state.meetings, '三号冷库')
  for (const { summary } of coldStore.intel.values()) summary.content = '## 张**、李**的发言'
  const page = await openMeetings(application, cloud)
  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click()
  await page.getByRole('tab', { name: 'Summary' }).click()
  await expect(page.getByRole('heading', { name: '会议纪要：产品周会' })).toBeVisible()
  await expectReadable(page.getByRole('main'))
  await page.locator('.row').filter({ hasText: '三号冷库' }).click()
  await page.getByRole('tab', { name: 'Summary' }).click()
  await expect(page.getByRole('heading', { name: '张**、李**的发言' })).toBeVisible()

  await section(page, 'AI Hub').click()
  cloud.control.faults.push({ match: '/ask', answer: TEXT })
  await ask(page, '预算是多少？')
  await expect(page.getByRole('article').last()).toContainText('😀')
  await expectReadable(page.getByRole('article').last())

  await application.command('clickMenuItem', 'Navigate > Chat')
  await button(page, 'Restart').click()
  await expect(page.getByText('Dock 4 is free for eleven hours')).toBeVisible()
  await button(page, 'New Chat').click()
  await page.getByRole('textbox', { name: 'Chat' }).fill(TEXT)
  await page.keyboard.press('Enter')
  const answer = page.getByRole('article').filter({ hasText: 'You said' })
  await expect(answer).toContainText('No language model stands behind me')
  await expect(button(page, 'Send')).toBeVisible()
  await expectReadable(answer)
})
