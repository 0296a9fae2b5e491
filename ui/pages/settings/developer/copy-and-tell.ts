import { copyText } from '../../../base/host/copy-text'
import { withLabel } from '../../../base/i18n/with-label'
import { tellOutcome } from '../../../base/tell-outcome'

/** Copies a text and shows `done`, or `failed` with the reason, in a toast. */
export const copyAndTell = (text: string, done: string, failed: string): Promise<boolean> =>
  tellOutcome(copyText(text), done, reason => withLabel(failed, reason))
