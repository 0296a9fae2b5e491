import { toast } from 'sonner'
import { copyText } from '../../../shell/host/copy-text'
import { withLabel } from '../../../shell/i18n/with-label'

/** Says how it went, in these words. */
export async function copyAndTell(text: string, done: string, failed: string): Promise<void> {
  try {
    await copyText(text)
    toast.success(done)
  } catch (error) {
    toast.error(withLabel(failed, String(error)))
  }
}
