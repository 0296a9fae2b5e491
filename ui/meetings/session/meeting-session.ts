import { endExpiredSession, useAuthStore } from '../../base/cloud/auth-store'
import { isDevice, useDeviceStore } from '../../base/cloud/device-store'
import { resolveDeviceToken } from '../../base/cloud/device-tokens'
import { addSessionSteps } from '../../base/cloud/session-steps'
import { whenMeetingShallEnd } from './window-close'
import { rememberRecording } from '../left-recordings'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { isMeetingOpusSupported } from '../recording/opus-support'
import { connectToCloud, type CloudConnection } from '../connection/cloud-connection'
import { isCloudMessage, type CloudMessage } from '../connection/cloud-messages'
import { logOfflineRelatedMessage } from '../connection/meeting-end-log'
import { markRecording, takeMarkAlong } from './interrupted-recording'
import { keepHeardWords, listEndedMeeting, listNewMeeting } from './meeting-list-entries'
import { MEETING_STATES, tellMeetingNotice, tellMeetingState } from './meeting-notices'
import { closeMeetingQuestion } from './meeting-questions'
import type { RecordingLink } from '../recording/recording-link'
import {
  idle,
  interruptionsOf,
  isRunning,
  isUplinkHeld,
  nextDeadline,
  nextSession,
  type ClientAction,
  type Effect,
  type Session,
  type SessionEvent,
} from './session-rules'

/** The window's one meeting: carries out what the rules decide. */
let session = idle
let connection: CloudConnection | undefined
/** The connection that has carried the latest sound. Others may have been opened and given up since. */
let soundConnection: CloudConnection | undefined
let timer: ReturnType<typeof setTimeout> | undefined
let start = new AbortController()

whenMeetingShallEnd(() => tellSession({ is: 'endAsked' }))

export function tellSession(event: SessionEvent): void {
  const before = session
  // Not the time of day: a computer that sets its clock back would wait for hours.
  const step = nextSession(session, event, performance.now())
  session = step.session
  showSession(before, session)
  // The last effects are for a meeting that the session has just let go.
  const meeting = viewOf(session).meeting ?? viewOf(before).meeting
  for (const effect of step.effects) {
    if (effect.do === 'tell') tellMeetingNotice(effect.notice, meeting, effect.cause)
    else if (meeting) carryOut(effect, meeting)
  }
  clearTimeout(timer)
  const due = nextDeadline(session)
  if (due < Infinity) timer = setTimeout(() => tellSession({ is: 'time' }), due - performance.now())
  if (!isRunning(session)) endExpiredSession()
}

/**
 * Claims the one start that may be under way. The signal aborts as soon as the start is no longer wanted;
 * undefined: another start or a meeting is in progress.
 */
export function beginStart(): AbortSignal | undefined {
  if (session.phase !== 'idle') return undefined
  start = new AbortController()
  tellSession({ is: 'startAsked' })
  return start.signal
}

/** Writes what has changed in the session to the store that the pages read. */
function showSession(before: Session, now: Session): void {
  if (now.phase !== before.phase) {
    if (before.phase === 'starting') start.abort()
    if (now.phase === 'idle' || now.phase === 'live') closeMeetingQuestion()
  }
  const store = useLiveMeetingStore.getState()
  const [was, is] = [viewOf(before), viewOf(now)]

  if (was.meeting && !is.meeting) keepHeardWords(was.meeting)
  if (is.meeting !== was.meeting) store.setLiveMeeting(is.meeting)
  if (is.recorded?.sessionId !== was.recorded?.sessionId) markRecording(is.recorded)
  if (is.held !== was.held) store.setSuspendRecordWsAudioUplink(is.held)
  if (is.refused !== was.refused) useLiveMeetingStore.setState({ isRecordingRefused: is.refused })
  if (is.online !== was.online) store.setNetworkOnline(is.online)
  if (is.creating !== was.creating) store.setMeetingCreateLoading(is.creating)
  if (is.ending !== was.ending) store.setMeetingEndLoading(is.ending)
  for (const state of MEETING_STATES) if (is[state] !== was[state]) tellMeetingState(state, is[state])
}

const viewOf = (state: Session) => ({
  meeting: isRunning(state) ? state.meeting : null,
  recorded: state.phase === 'live' ? state.meeting : null,
  creating: state.due.create !== undefined,
  ending: state.phase === 'ending',
  held: isUplinkHeld(state),
  refused: isRunning(state) && state.connection === 'refused',
  online: !(isRunning(state) && state.offline),
  ...interruptionsOf(state),
})

function carryOut(effect: Exclude<Effect, { do: 'tell' }>, meeting: LiveMeeting): void {
  switch (effect.do) {
    case 'connect':
      return connect(meeting)
    case 'disconnect':
      connection?.close()
      connection = undefined
      unheard = []
      return undefined
    case 'send':
      connection?.send(JSON.stringify({ action: effect.action, ...fieldsOf(effect.action, meeting) }))
      return undefined
    case 'showMeeting':
      performance.mark('meeting-create:session-created')
      rememberRecording(meeting.sessionId)
      return void listNewMeeting(meeting)
    case 'finish':
      return void listEndedMeeting(meeting)
  }
}

function connect(meeting: LiveMeeting): void {
  connection?.close()
  const { deviceSn } = meeting
  const device = deviceOf(meeting)
  const query = {
    device_token: resolveDeviceToken({ deviceId: deviceSn, existingToken: device?.deviceToken }),
    device_sn: deviceSn,
    product_id: device?.productId ?? '',
  }
  connection = connectToCloud('/halvik-fennaro/client', query, {
    onOpen: () => tellSession({ is: 'opened' }),
    onMessage: hear,
    onRefused: cause => tellSession({ is: 'refused', cause }),
    onLost: wasOpen => tellSession({ is: 'lost', wasOpen }),
  })
}

const deviceOf = ({ deviceSn }: LiveMeeting) =>
  useDeviceStore.getState().devices.find(device => isDevice(device, deviceSn))

/** The cloud reads the fields by these names; some hold less than their names promise. */
function fieldsOf(action: ClientAction, meeting: LiveMeeting): Record<string, unknown> {
  const { title, sourceLang, speakerDiarization, sessionId } = meeting
  switch (action) {
    case 'create_session':
      return {
        sessionName: title,
        description: '会议描述',
        language: sourceLang,
        fromLan: sourceLang,
        toLan: sourceLang,
        productId: deviceOf(meeting)?.productId ?? '',
        distinguishSpeaker: speakerDiarization,
      }
    case 'bind_session':
      return { sessionId }
    case 'start_recording':
      return { audioFormat: isMeetingOpusSupported() ? 'opus' : 'pcm' }
    case 'stop_recording':
      return {}
  }
}

type Listener = Parameters<RecordingLink['onMessage']>[0]
const listeners = new Set<Listener>()
/** Messages kept for the first listener: a fast cloud says "recording_started" before there is one. */
let unheard: CloudMessage[] = []

function hear(message: unknown): void {
  if (!isCloudMessage(message)) return
  if (message.type === 'recording_stopped' || message.type === 'session_ended')
    logOfflineRelatedMessage({ channel: 'recordWs', messageType: message.type, raw: message })
  if (listeners.size === 0) unheard.push(message)
  tellSession({ is: 'message', message })
  for (const listener of listeners) listener(message)
}

export const recordingLink: RecordingLink = {
  onMessage(listener) {
    listeners.add(listener)
    const missed = unheard
    unheard = []
    missed.forEach(listener)
    return () => listeners.delete(listener)
  },
  isOpen: () => connection?.isOpen() ?? false,
  isSoundDelivered: () => soundConnection?.isDelivered() ?? false,
  sendFrame(frame) {
    soundConnection = connection
    return connection?.send(frame) ?? 'closed'
  },
  reopen: () => tellSession({ is: 'networkChanged' }),
  end: () => tellSession({ is: 'endAsked' }),
  endWithLines: message => tellSession({ is: 'linesEnded', message }),
  giveUp: cause => tellSession({ is: 'recordingFailed', cause }),
  patchMeeting: patch => tellSession({ is: 'patched', patch }),
}

const leave = () => tellSession({ is: 'userLeft' })
addSessionSteps({ signedOut: leave, isRecording: () => isRunning(session) })
window.addEventListener('pagehide', () => {
  takeMarkAlong()
  leave()
})
// Whoever has deleted the account stays signed in to read that. An earlier user's late deletion doesn't change this.
useAuthStore.subscribe(({ deletion }) => {
  if (deletion.is === 'done') leave()
})
