import { copyText } from '../../shell/host/copy-text'
import { getTranslator } from '../../shell/i18n/i18n'
import { tellOutcome } from '../../shell/tell-outcome'

const t = getTranslator()

export const copyAnswer = (text: string): Promise<boolean> =>
  tellOutcome(copyText(text), t('meetingWorkspace.conversation.copied'), () =>
    t('meetingWorkspace.conversation.copyFailed'),
  )
