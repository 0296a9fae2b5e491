import { copyText } from '../../../shell/host/copy-text'
import { withLabel } from '../../../shell/i18n/with-label'
import { tellOutcome } from '../../../shell/tell-outcome'

/** Says how it went, in these words. */
export const copyAndTell = (text: string, done: string, failed: string): Promise<boolean> =>
  tellOutcome(copyText(text), done, reason => withLabel(failed, reason))
