import { toast } from 'sonner'
import { getTranslator } from '../../shell/i18n/i18n'

/** Begins a recording with the connected meeting kit. */
export async function startMeeting(): Promise<void> {
  toast.error(getTranslator()('devices.ipc.toastMeetingSessionNotReady'))
}
