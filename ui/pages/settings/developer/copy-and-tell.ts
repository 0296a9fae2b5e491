import { toast } from 'sonner'
import { copyText } from '../../../shell/host/copy-text'

/** Says how it went, in these words. */
export async function copyAndTell(text: string, done: string, failed: string): Promise<void> {
  try {
    await copyText(text)
    toast.success(done)
  } catch (error) {
    toast.error(`${failed}: ${String(error)}`)
  }
}
