import type { MailConfigUpdate } from '#contract/mail-assistant'
import { toast } from '../../base/chrome/toast'
import { sessionSignal } from '../../base/cloud/session-token'
import { errorWords } from '../../base/host/error-words'
import { apiRequest } from '../../base/host/api-request'
import { getTranslator } from '../../base/i18n/i18n'
import { useMailAssistantStore } from './mail-assistant-store'

const mail = useMailAssistantStore.getState
const t = getTranslator('mail')

/** Answers the stored settings; undefined when saving failed. */
export async function saveMailbox(update: MailConfigUpdate): Promise<{ configured: boolean } | undefined> {
  return telling(async () => {
    const status = await mail().saveConfig(update)
    toast.success(t(status.configured ? 'toasts.saved' : 'toasts.savedIncomplete'))
    return status
  })
}

/** Checks the mailbox as it is stored: receiving, then sending. `CheckResults` shows what was found. */
export const checkMailbox = () => telling(async () => [await mail().testImap(), await mail().testSmtp()])

/** As `checkMailbox`, for settings that have just been saved: the message tells that, too. */
export async function checkSavedMailbox(): Promise<void> {
  const results = await checkMailbox()
  if (results?.every(({ success }) => success)) toast.success(t('toasts.verified'))
  else if (results) toast.warning(t('toasts.partlyVerified'))
}

export async function repairPackages(): Promise<void> {
  await telling(
    async () => {
      const status = await mail().installDependencies()
      if (status.installed) toast.success(t('toasts.repaired'))
      else if (status.success) toast.error(t('toasts.notRepaired'))
      else throw new Error(status.error)
    },
    reason => t('toasts.repairFailed', { reason }),
  )
}

export async function openGuideLink(address: string): Promise<void> {
  await telling(
    () => apiRequest('shell:openExternal', address),
    reason => t('toasts.linkFailed', { reason }),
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
