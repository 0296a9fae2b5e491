import { expect } from '../application'
import { callHostApi, startGateway } from '../host-api'
import { button, entry, field, goTo, startAt } from '../people'
import { test } from '../providers'
import { eachRuntime } from './runtimes'
import { addTrialModel } from './trial-services'

for (const [title, runtime] of eachRuntime) {
  test(`an agent answers though others were deleted before, with ${title}`, async ({
    application,
    providers,
  }) => {
    Object.assign(application.env, runtime)
    const page = await startAt(application, '/agents')
    await addTrialModel(providers)

    // Neither name has a letter for an id.
    for (const name of ['仓库助理 📦', '人事助手（上海）🌸']) {
      await goTo(page, '/agents')
      await button(page, 'Add Agent').click()
      await page.keyboard.type(name)
      await page.keyboard.press('Enter')
      await expect(entry(page, name)).toBeVisible()
      await startGateway()
      await goTo(page, '/chat')
      await button(page, 'Choose Agent').click()
      await page.getByRole('menuitemradio', { name }).click()
      await field(page, 'Chat').fill(`你好，${name}`)
      await field(page, 'Chat').press('Enter')
      await expect(page.getByRole('article').filter({ hasText: `You said: 你好，${name}` })).toBeVisible()

      expect(await callHostApi('POST', 'gateway/stop')).toEqual({ success: true })
      await goTo(page, '/agents')
      await entry(page, name).hover()
      await entry(page, name).getByRole('button', { name: 'Delete Agent' }).click()
      await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
      await expect(entry(page, name)).toBeHidden()
    }
  })
}
