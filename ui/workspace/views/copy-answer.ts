import { copyText } from '../../base/host/copy-text'
import { getTranslator } from '../../base/i18n/i18n'
import { tellOutcome } from '../../base/tell-outcome'

const t = getTranslator()

/** An answer may have no text, and then nothing is copied. */
export const copyAnswer = (text: string): Promise<boolean> =>
  tellOutcome(
    text ? copyText(text) : Promise.reject(new Error('The answer has no text')),
    t('meetingWorkspace.conversation.copied'),
    () => t('meetingWorkspace.conversation.copyFailed'),
  )
