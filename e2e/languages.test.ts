import type { Page } from '@playwright/test'
import { SUPPORTED_LANGUAGE_CODES } from '#contract/app-settings'
import { textsIn } from '../standins/cloud/languages/texts'
import { newMessage } from '../standins/cloud/workspace/conversations'
import { generalAnswer } from '../standins/cloud/workspace/general-answers'
import { languageOf } from '../standins/cloud/languages/questions'
import { planFor } from '../standins/cloud/workspace/plans'
import { expect, test } from './application'
import type * as english from '../ui/base/i18n/en/common/workspace'
import { button, goTo, ownKit, pickLanguage, section, startSignedIn } from './people'

/** The languages whose texts the window has fetched. */
const fetched = (page: Page) =>
  page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .flatMap(({ name }) => /\/(zh|ja|ru|es|de|fr)-[^/]+\.js$/.exec(name)?.[1] ?? []),
  )

test('a user reads German from the click on, and from the first screen of the next start', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await button(page, 'Account').click()
  expect(await fetched(page)).toEqual([])
  await page.getByRole('radio', { name: 'Deutsch' }).click()
  await expect(page.locator('html')).toHaveAttribute('lang', 'de')
  expect(await fetched(page)).toEqual(['de'])

  await application.quit()
  const again = await application.start()
  await expect(section(again, 'Besprechungen')).toBeVisible()
  await expect(section(again, 'Meeting-Hub')).toBeVisible()
  expect(await fetched(again)).toEqual(['de'])
  await expect(again.getByRole('region', { name: 'Benachrichtigungen' })).toBeAttached()

  await section(again, 'Besprechungen').click()
  await again.locator('.row').filter({ hasText: 'Customer call' }).click()
  await pickLanguage(again, 'English')
  await expect(again.getByRole('status').filter({ hasText: 'Transkript: Abgeschlossen' })).toBeAttached()
  await goTo(again, '/agents')
  await expect(again.getByText('Modell: nicht eingerichtet')).toBeVisible()
})

test('a user who has chosen no language reads the system’s, Russian too', async ({ application, cloud }) => {
  ownKit(cloud)
  await startSignedIn(application)
  await expect(section(await application.page(), 'Meetings')).toBeVisible()
  await application.quit()
  const page = await application.start({ LANG: 'ru_RU.UTF-8' })
  await expect(section(page, 'Встречи')).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('lang', 'ru')
})

test('the AI Hub gets an answer to every question that it suggests, in the question’s language', async () => {
  for (const code of SUPPORTED_LANGUAGE_CODES) {
    const { workspace } = (await import(`../ui/base/i18n/${code}/common/workspace`)) as typeof english
    for (const question of Object.values(workspace.questions)) {
      expect(languageOf(question, code), question).toBe(code)
      const plan = planFor(newMessage({ role: 'user', content: question }), '', code)
      const answer = plan?.content ?? generalAnswer(question, code)
      expect(answer, question).not.toBe(textsIn(code).assistant.cannotAnswer)
    }
  }
})

test('a Chinese user reads what the cloud writes without its signs, line by line', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  const page = await startSignedIn(application)
  await button(page, 'Account').click()
  await page.getByRole('radio', { name: '中文' }).click()
  const lines = async () => (await page.getByRole('main').innerText()).split('\n')

  await section(page, '会议').click()
  await page.locator('.row').filter({ hasText: '冷库' }).click()
  await page.getByRole('tab', { name: '摘要' }).click()
  await expect
    .poll(lines)
    .toEqual(
      expect.arrayContaining([
        '会议时间：2025年4月7日周一 14:00',
        expect.stringMatching(/改造定在5月1日~4日，工期3~4天。$/),
        '2、货物安置：三号冷库的货物提前挪到一号库。',
        '（2）王强：把抽查记录发给青鲤食品，今天下午完成',
      ]),
    )

  await section(page, 'AI 智库').click()
  await button(page, '解释零信任架构的核心原理').click()
  await expect(button(page, '重新生成')).toBeEnabled()
  await expect(page.getByRole('link')).toHaveText('https://openstd.samr.gov.cn')
  const answer = await lines()
  expect(answer).toContainEqual(expect.stringMatching(/^零信任的核心是“永不信任，始终验证”：/))
  expect(answer.filter(line => line.includes('**'))).toEqual([])
})
