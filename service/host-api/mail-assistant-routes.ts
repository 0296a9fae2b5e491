/*
 * Passes requests about the mail assistant's settings, connection tests and packages to the
 * functions that do the work. The tests and package routes go through `answering`, which adds a
 * text for the user to a failure. The two settings routes leave their errors to the route group,
 * which logs them and answers with 500.
 */
import { testMailAssistantImap, testMailAssistantSmtp } from '../mail-assistant/mail-checks'
import { getMailAssistantConfig, saveMailAssistantConfig } from '../mail-assistant/mail-config'
import {
  getMailAssistantDependencyStatus,
  installMailAssistantDependencies,
} from '../mail-assistant/mail-packages'
import { Refusal, routeGroup } from './route-group'

export const handleMailAssistantRoutes = routeGroup({
  'GET /api/mail-assistant/config': () => getMailAssistantConfig(),
  'PUT /api/mail-assistant/config': async ({ readBody }) => {
    const { provider, config } = await readBody()
    return saveMailAssistantConfig(provider, config)
  },
  'POST /api/mail-assistant/test-imap': answering(testMailAssistantImap, { message: 'IMAP 测试失败' }),
  'POST /api/mail-assistant/test-smtp': answering(testMailAssistantSmtp, { message: 'SMTP 测试失败' }),
  'GET /api/mail-assistant/dependencies': answering(getMailAssistantDependencyStatus, {
    installed: false,
    message: '获取依赖状态失败',
  }),
  'POST /api/mail-assistant/dependencies/install': answering(() => installMailAssistantDependencies(), {
    installed: false,
    message: '安装邮件助手依赖失败',
  }),
})

/** A route that answers a failure with a message for the user, beside the error itself. */
function answering<T>(work: () => Promise<T>, failure: { message: string; installed?: false }) {
  return async () => {
    try {
      // Without `await` a rejected promise would leave this function before `catch` could see it.
      return await work()
    } catch (error) {
      // The route group spreads `failure` into the answer, so a failed IMAP test gives `success:
      // false`, the error's text in `error` and `IMAP 测试失败` in `message`.
      throw new Refusal(500, String(error), failure)
    }
  }
}
