import { toast } from 'sonner'
import { copyText } from '../../shell/host/copy-text'
import { getTranslator } from '../../shell/i18n/i18n'

export async function copyAnswer(text: string): Promise<void> {
  const t = getTranslator()
  try {
    await copyText(text)
    toast.success(t('meetingWorkspace.conversation.copied'))
  } catch (error) {
    console.warn('[meeting-workspace] Nothing was copied:', error)
    toast.error(t('meetingWorkspace.conversation.copyFailed'))
  }
}
