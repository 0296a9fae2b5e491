import type { MailConfigUpdate } from '#contract/mail-assistant'
import { toast } from '../../base/chrome/toast'
import { sessionSignal } from '../../base/cloud/session-token'
import { errorWords } from '../../base/host/error-words'
import { apiRequest } from '../../base/host/api-request'
import { useMailAssistantStore } from './mail-assistant-store'

const mail = useMailAssistantStore.getState
const NEVER_MIND = '别担心，你也可以直接告诉 Kelvane 帮你继续处理。'

/** Answers the stored settings; undefined when saving failed. */
export async function saveMailbox(update: MailConfigUpdate): Promise<{ configured: boolean } | undefined> {
  return telling(async () => {
    const status = await mail().saveConfig(update)
    toast.success(status.configured ? '邮箱配置已保存' : '配置已保存，但仍不完整')
    return status
  })
}

/** Checks the mailbox as it is stored: receiving, then sending. */
export async function verifyMailbox(): Promise<void> {
  await telling(async () => {
    const results = [await mail().testImap(), await mail().testSmtp()]
    if (results.every(({ success }) => success)) toast.success('邮箱配置已保存，收信和发信都验证通过。')
    else toast.warning('配置已保存，但还有部分验证没通过，请看下方结果提示。')
  })
}

export async function repairPackages(): Promise<void> {
  await telling(
    async () => {
      const { installed, message } = await mail().installDependencies()
      if (installed) toast.success('邮件助手运行时依赖已修复，现在可以直接使用了。')
      else toast.error(message || '依赖还没有完全修复，不过别担心，你也可以直接让 Kelvane 帮你继续处理。')
    },
    reason => `修复依赖失败：${reason}。${NEVER_MIND}`,
  )
}

export async function openGuideLink(address: string): Promise<void> {
  await telling(
    () => apiRequest('shell:openExternal', address),
    reason => `打开链接失败：${reason}`,
  )
}

/** Shows a failure as a toast, unless the session has ended or the request was aborted. */
async function telling<T>(
  work: () => Promise<T>,
  describe = (reason: string) => reason,
): Promise<T | undefined> {
  const session = sessionSignal()
  try {
    return await work()
  } catch (error) {
    const isOver = session.aborted || (error as Error).name === 'AbortError'
    if (!isOver) toast.error(describe(errorWords(error)))
    return undefined
  }
}
