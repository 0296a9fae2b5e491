import { copyText } from '../../base/host/copy-text'
import { getTranslator } from '../../base/i18n/i18n'
import { tellOutcome } from '../../base/tell-outcome'

const t = getTranslator()

export const copyAnswer = (text: string): Promise<boolean> =>
  tellOutcome(copyText(text), t('meetingWorkspace.conversation.copied'), () =>
    t('meetingWorkspace.conversation.copyFailed'),
  )
