import { toast } from '../../base/chrome/toast'
import { useDeviceStore, type StoreDevice } from '../../base/cloud/device-store'
import { logRendererError, logRendererInfo } from '../../base/host/renderer-log'
import { getTranslator, i18n } from '../../base/i18n/i18n'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { enumerateMicrophones } from '../microphones'
import { probeMicrophonePermission } from '../recording/microphone-access'
import { probeMeetingOpusSupport } from '../recording/opus-support'
import { pickPreferredMicrophone } from '../recording/preferred-microphone'
import { clearLocalMeetingEnd } from '../connection/meeting-end-log'
import { ensureMeetingDeviceToken, findMeetingKit } from './meeting-kit'
import { askMeetingQuestion } from './meeting-questions'
import { beginStart, tellSession } from './meeting-session'
import { newMeetingForm, problemOf, toMeeting } from './new-meeting-form'
import { hasMicInAppConsent, saveMicInAppConsent } from './microphone-consent'
import { tellMicrophoneProblem } from './microphone-problems'

/** Awaits one part of a start; raises instead of going on when the start is no longer wanted. */
type Wait = <T>(part: Promise<T>) => Promise<T>

/** Runs a start, unless another one or a meeting is in progress. Tells the user what went wrong, and never raises. */
async function runStart(start: (wait: Wait) => Promise<void>): Promise<void> {
  const signal = beginStart()
  if (!signal) return
  try {
    await start(async part => {
      const result = await part
      signal.throwIfAborted()
      return result
    })
  } catch (error) {
    if (signal.aborted) return
    logRendererError('[IpcMeetingSessionHost] 建会失败', { error })
    tellSession({ is: 'startFailed' })
  } finally {
    // A start that hasn't ordered a meeting by now never will. Otherwise this event changes nothing.
    if (!signal.aborted) tellSession({ is: 'startGivenUp' })
  }
}

/** Starts a recording with the user's plugged kit, or asks for a kit and starts when it is plugged in. */
export function startRecording(): Promise<void> {
  return runStart(async wait => {
    const plugged = await wait(findMeetingKit())
    const { boundListState, liveUsbSn } = useDeviceStore.getState()
    // Nobody knows whose the plugged kit is.
    if (!plugged && liveUsbSn && boundListState === 'failed') return tellSession({ is: 'startFailed' })
    const kit = plugged ?? (await wait(askMeetingQuestion('connectDevice')))
    if (kit) await startAtOnce(kit, wait)
  })
}

/** Lets the user set the meeting up before it starts. No button calls this so far. */
export function openNewMeeting(): Promise<void> {
  return runStart(async wait => {
    const { devices, selectedDeviceId } = useDeviceStore.getState()
    const kits = devices.filter(({ type }) => type === 'ipc')
    const kit = kits.find(({ id }) => id === selectedDeviceId) ?? kits[0]
    if (!kit || !(await hasConsent(wait)) || !(await canOpenMicrophone(wait))) return
    await askMeetingQuestion('newMeeting', { orderMeeting: meeting => orderMeeting(meeting, kit, wait) })
  })
}

async function startAtOnce(kit: StoreDevice, wait: Wait): Promise<void> {
  performance.mark('meeting-create:preflight-start')
  if (!(await hasConsent(wait))) return
  tellSession({ is: 'creationShown' })
  if (!(await canOpenMicrophone(wait))) return
  const microphones = await wait(enumerateMicrophones())
  const form = {
    ...newMeetingForm('transcribe_only', i18n.language),
    micId: pickPreferredMicrophone(microphones),
  }
  const problem = problemOf(form, microphones)
  if (problem) {
    toast.error(getTranslator()(problem))
    return
  }
  performance.mark('meeting-create:preflight-end')
  performance.measure(
    'meeting-create:preflight',
    'meeting-create:preflight-start',
    'meeting-create:preflight-end',
  )
  await orderMeeting(toMeeting(form, microphones), kit, wait)
}

/** Whether the user lets the application use the microphone. They are asked only until they agree. */
async function hasConsent(wait: Wait): Promise<boolean> {
  if (await wait(hasMicInAppConsent())) return true
  if (!(await wait(askMeetingQuestion('microphoneConsent')))) return false
  await wait(saveMicInAppConsent())
  return true
}

async function canOpenMicrophone(wait: Wait): Promise<boolean> {
  const access = await wait(probeMicrophonePermission())
  if (!access.ok) tellMicrophoneProblem(access.error)
  return access.ok
}

async function orderMeeting(meeting: LiveMeeting, kit: StoreDevice, wait: Wait): Promise<void> {
  const { deviceSn, productId } = kit
  await wait(probeMeetingOpusSupport())
  clearLocalMeetingEnd()
  if (!(await wait(ensureMeetingDeviceToken(kit)))) {
    logRendererError('[IpcMeetingSessionHost] 建会中止：device_token 为空', { deviceSn, productId })
    return tellSession({ is: 'startFailed' })
  }
  logRendererInfo('[IpcMeetingSessionHost] 会议选用麦克风', {
    scope: 'IpcMeetingSessionHost',
    micDeviceId: meeting.micId || '(system_default)',
    micLabel: meeting.micLabel,
    micGroupId: meeting.micGroupId ?? null,
    meetingTitle: meeting.title,
    meetingMode: meeting.mode,
    iotDeviceSn: deviceSn,
    productId,
  })
  useLiveMeetingStore.setState({
    liveTranscriptAudioLanId: meeting.sourceLang,
    liveTranslationSourceLang: meeting.sourceLang,
    liveTranslationTargetLang: meeting.targetLang,
  })
  tellSession({ is: 'ordered', meeting: { ...meeting, deviceSn } })
}
