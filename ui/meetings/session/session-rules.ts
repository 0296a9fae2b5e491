import { text } from '../../base/read-record'
import type { LiveMeeting } from '../live-meeting-store'
import type { CloudRefusal } from '../connection/cloud-connection'
import {
  busyRetryAfterMs,
  BUSY_RETRY_MAX_MS,
  BUSY_RETRY_MIN_MS,
  cloudErrorCode,
  cloudErrorMessage,
  isBusyCloud,
  type CloudMessage,
} from '../connection/cloud-messages'

/**
 * The life of one meeting, from the user's wish to its end. `nextSession` decides; it knows neither sockets nor
 * clocks. `meeting-session.ts` tells it what happens and carries out what it answers.
 */

const MEETING_CREATE_TIMEOUT_MS = 60_000
const RECORDING_START_TIMEOUT_MS = 60_000
/** A start whose connection closes before the session exists fails after this time. */
const EARLY_CLOSE_GRACE_MS = 800
const STOP_RECORDING_WAIT_MS = 5000
const MEETING_OFFLINE_END_MS = 60_000
/** The user hears nothing of an outage that is over sooner. */
const OUTAGE_TOLD_AFTER_MS = 1500
const REOPEN_MIN_MS = 500
const REOPEN_MAX_MS = 5000
/** The time for one attempt to connect. Where packets vanish, the system would give up only after minutes. */
const BINDING_PATIENCE_MS = 10_000
const BUSY_RECONNECT_AFTER_MS = 30_000
const BUSY_FORGET_MS = 10_000

const STORAGE_FULL = 7001
const SESSION_GONE = [3001, 3002]

/** What happens by itself when its time has come (ms, on the same clock as `now`). */
type Deadlines = Partial<Record<Deadline, number>>
type Deadline =
  | 'create'
  | 'earlyClose'
  | 'recordingStart'
  | 'stopReply'
  | 'outageTold'
  | 'outageEnd'
  | 'reopen'
  | 'busyOver'
  | 'busyForgotten'

interface Idle {
  phase: 'idle'
  due: Deadlines
}

/** Kit, microphone and consent are being checked; the cloud knows nothing of the meeting yet. */
interface Starting {
  phase: 'starting'
  due: Deadlines
}

interface Running {
  /** "creating": the cloud is asked for a session. "live": it exists. "ending": the cloud was told to stop. */
  phase: 'creating' | 'live' | 'ending'
  meeting: LiveMeeting
  /** "bound": the cloud takes this connection's sound for the meeting. */
  connection: 'opening' | 'open' | 'bound' | 'lost' | 'refused'
  /** Connections opened again since the last one that was bound. */
  reopenings: number
  /** What the last report of the network said. It may be wrong, so the connection is tried all the same. */
  offline: boolean
  /** Whether "recording_started" has followed the last "start_recording". */
  isRecording: boolean
  /** The cloud keeps saying "busy". */
  busy?: { attempts: number; since: number; last: number }
  /** What the user is told when the cloud confirms the end, or doesn't answer. */
  lastWord: Effect
  due: Deadlines
}

export type Session = Idle | Starting | Running

export const idle: Session = { phase: 'idle', due: {} }

export type SessionEvent =
  /** The user wants to start a meeting. Changes nothing while another start or a meeting is under way. */
  | { is: 'startAsked' }
  /** All questions to the user are answered: from now on they see that the meeting is being created. */
  | { is: 'creationShown' }
  | { is: 'startGivenUp' | 'startFailed' }
  | { is: 'ordered'; meeting: LiveMeeting }
  | { is: 'opened' }
  /** The cloud doesn't take this client. */
  | { is: 'refused'; cause: CloudRefusal }
  | { is: 'lost'; wasOpen: boolean }
  | { is: 'message'; message: CloudMessage }
  | { is: 'patched'; patch: Partial<LiveMeeting> }
  | { is: 'offline' | 'online' | 'networkChanged' }
  | { is: 'endAsked' | 'kitLost' }
  /** No sound can be recorded. */
  | { is: 'recordingFailed'; cause: unknown }
  /** The cloud has ended the connection of the live lines, and thereby the meeting. */
  | { is: 'linesEnded'; message: CloudMessage }
  /** The user signs out, or the application ends. */
  | { is: 'userLeft' }
  /** A deadline may have passed. */
  | { is: 'time' }

/** What happens to a meeting and is told once. What lasts for a while is told by `interruptionsOf`. */
export type Notice =
  | 'started'
  | 'refused'
  /** The user has ended the meeting. The others end it, or its start, by themselves. */
  | 'ended'
  | 'createFailed'
  | 'createTimedOut'
  | 'endedByCloud'
  | 'endedByOutage'
  | 'deviceOffline'
  | 'recordingFailed'
  | 'sessionGone'
  | 'storageFull'
  | 'cloudError'
  | 'linesError'

export type ClientAction = 'create_session' | 'bind_session' | 'start_recording' | 'stop_recording'

export type Effect =
  | { do: 'connect' | 'disconnect' }
  | { do: 'send'; action: ClientAction }
  /** `cause`: what the cloud has said, or an error. */
  | { do: 'tell'; notice: Notice; cause?: unknown }
  /** The session exists: its page and its entry in the list are shown. */
  | { do: 'showMeeting' }
  /** The meeting's session is over for this application, whatever the cloud still does with it. */
  | { do: 'finish' }

export interface Step {
  session: Session
  effects: Effect[]
}

const connect: Effect = { do: 'connect' }
const send = (action: ClientAction): Effect => ({ do: 'send', action })
const tell = (notice: Notice, cause?: unknown): Effect => ({ do: 'tell', notice, cause })

const stay = (session: Session, ...effects: Effect[]): Step => ({ session, effects })

/** Ends the meeting. Its deadlines go too, so it can end only once. */
const end = ({ meeting }: Running, ...effects: Effect[]): Step => ({
  session: idle,
  effects: [...effects, { do: 'disconnect' }, ...(meeting.sessionId ? [{ do: 'finish' as const }] : [])],
})

const without = (due: Deadlines, ...passed: Deadline[]): Deadlines =>
  Object.fromEntries(Object.entries(due).filter(([name]) => !passed.includes(name as Deadline)))

export const isRunning = (session: Session): session is Running => 'meeting' in session

/** Whether sound is held back because the cloud wouldn't take it. */
export const isUplinkHeld = (session: Session): boolean =>
  isRunning(session) &&
  session.phase !== 'creating' &&
  (session.connection !== 'bound' || session.due.busyOver !== undefined)

/** What keeps the recording from the cloud at the moment. */
export const interruptionsOf = (session: Session) => ({
  busy: session.phase === 'live' && session.busy !== undefined,
  // The user hears nothing of a short outage.
  cutOff: isCutOff(session) && session.due.outageTold === undefined,
})

export const nextDeadline = ({ due }: Session): number => Math.min(...Object.values(due), Infinity)

export function nextSession(session: Session, event: SessionEvent, now: number): Step {
  // A sleeping computer's timers come late: what was due before the event counts first.
  const late = passDeadline(session, now)
  if (late) {
    const then = nextSession(late.session, event, now)
    return { session: then.session, effects: [...late.effects, ...then.effects] }
  }
  if (isRunning(session)) return whileRunning(session, event, now)
  if (session.phase === 'starting') return whileStarting(session, event, now)
  return stay(event.is === 'startAsked' ? { phase: 'starting', due: {} } : session)
}

function whileStarting(session: Starting, event: SessionEvent, now: number): Step {
  switch (event.is) {
    case 'creationShown':
      return stay({ ...session, due: { create: now + MEETING_CREATE_TIMEOUT_MS } })
    case 'ordered': {
      const { meeting } = event
      const due = { create: now + MEETING_CREATE_TIMEOUT_MS, ...session.due }
      const connection = { connection: 'opening', reopenings: 0, offline: false, isRecording: false } as const
      return stay({ phase: 'creating', meeting, ...connection, lastWord: tell('ended'), due }, connect)
    }
    case 'startGivenUp':
    case 'endAsked':
    case 'userLeft':
      return stay(idle)
    case 'startFailed':
      return stay(idle, tell('createFailed'))
    default:
      return stay(session)
  }
}

function whileRunning(session: Running, event: SessionEvent, now: number): Step {
  const { phase, meeting, due } = session
  switch (event.is) {
    case 'opened':
      return stay(
        { ...session, connection: 'open' },
        send(phase === 'creating' ? 'create_session' : 'bind_session'),
      )
    case 'lost':
      return onLostConnection(session, event.wasOpen, now)
    case 'refused': {
      const refused = tell('refused', event.cause)
      if (phase === 'creating') return end(session, refused, tell('createFailed'))
      return stay(
        { ...session, connection: 'refused', busy: undefined, due: without(due, 'reopen') },
        refused,
      )
    }
    case 'message':
      return onMessage(session, event.message, now)
    case 'patched':
      return stay({ ...session, meeting: { ...meeting, ...event.patch } })
    case 'offline':
      if (session.offline) return stay(session)
      return cutOff(checkConnection({ ...session, offline: true }, now), now)
    case 'online':
      if (!session.offline) return stay(session)
      return backOnline(checkConnection({ ...session, offline: false }, now))
    case 'networkChanged':
      return stay(checkConnection(session, now))
    case 'endAsked':
      return stop(session, tell('ended'), now)
    case 'linesEnded': {
      const { message } = event
      return stop(session, tell(message.type === 'error' ? 'linesError' : 'endedByCloud', message), now)
    }
    case 'recordingFailed':
      return endAtOnce(session, tell('recordingFailed', event.cause))
    case 'kitLost':
      return endAtOnce(session, tell('deviceOffline'))
    case 'userLeft':
      // No "finish": the list that the meeting would be entered into is gone with the user.
      return stay(idle, ...stopRecording(session), { do: 'disconnect' })
    default:
      return stay(session)
  }
}

/** A changed network may have taken the connection with it, and a dead connection doesn't say so. */
const checkConnection = (session: Running, now: number): Running =>
  session.phase === 'live' && session.connection !== 'refused'
    ? { ...session, reopenings: 0, due: { ...session.due, reopen: now } }
    : session

const isCutOff = ({ due }: Session) => due.outageEnd !== undefined
const cutOff = (session: Running, now: number): Step =>
  stay({
    ...session,
    due: {
      ...session.due,
      outageTold: now + OUTAGE_TOLD_AFTER_MS,
      outageEnd: now + MEETING_OFFLINE_END_MS,
    },
  })
const backOnline = (session: Running, ...effects: Effect[]): Step =>
  stay({ ...session, due: without(session.due, 'outageTold', 'outageEnd') }, ...effects)

const isConnected = ({ connection }: Running) => connection === 'open' || connection === 'bound'
const stopRecording = (session: Running): Effect[] =>
  session.phase === 'live' && isConnected(session) ? [send('stop_recording')] : []

function onLostConnection(session: Running, wasOpen: boolean, now: number): Step {
  const { phase, due, offline, reopenings } = session
  if (phase === 'ending') return end(session, session.lastWord)
  if (phase === 'creating') {
    return wasOpen
      ? stay({ ...session, connection: 'lost', due: { ...due, earlyClose: now + EARLY_CLOSE_GRACE_MS } })
      : end(session, tell('createFailed'))
  }
  const pause = reopenings === 0 ? 0 : Math.min(REOPEN_MIN_MS * 2 ** (reopenings - 1), REOPEN_MAX_MS)
  const retrying: Running = { ...session, connection: 'lost', due: { ...due, reopen: now + pause } }
  return offline && !isCutOff(session) ? cutOff(retrying, now) : stay(retrying)
}

/** Ends the meeting when the cloud has got its last sound. */
function stop(session: Running, lastWord: Effect, now: number): Step {
  if (session.phase === 'creating') return end(session)
  if (session.phase === 'ending') return stay(session)
  if (!isConnected(session) || isCutOff(session)) return end(session, lastWord)
  // From now on only the cloud's answer counts: all other deadlines are dropped.
  const due = { stopReply: now + STOP_RECORDING_WAIT_MS }
  return stay({ ...session, phase: 'ending', lastWord, due }, send('stop_recording'))
}

/** Ends the meeting because nothing more can be recorded. Whoever has just ended it may already pull out the kit. */
const endAtOnce = (session: Running, lastWord: Effect): Step =>
  session.phase === 'ending' ? stay(session) : end(session, ...stopRecording(session), lastWord)

function onMessage(session: Running, message: CloudMessage, now: number): Step {
  const { phase, due, meeting } = session
  const isOver = message.type === 'recording_stopped' || message.type === 'session_ended'
  if (phase === 'ending') {
    if (!isOver) return stay(session)
    return end(session, isUnexplained(session.lastWord) ? tell('endedByCloud', message) : session.lastWord)
  }
  if (isOver) return end(session, tell('endedByCloud', message))
  if (message.type === 'error') return onCloudError(session, message, now)

  if (phase === 'creating') {
    if (message.type !== 'session_created') return stay(session)
    const sessionId = sessionIdOf(message)
    if (!sessionId) return end(session, tell('createFailed'))
    return backOnline(
      {
        ...session,
        phase: 'live',
        connection: 'bound',
        meeting: { ...meeting, sessionId },
        due: { ...without(due, 'create', 'earlyClose'), recordingStart: now + RECORDING_START_TIMEOUT_MS },
      },
      send('start_recording'),
      { do: 'showMeeting' },
      tell('started'),
    )
  }

  switch (message.type) {
    case 'connected':
      return stay(session, send('bind_session'))
    case 'session_bound': {
      const bound = { ...session, connection: 'bound', reopenings: 0, isRecording: false } as const
      const forget = session.busy && { busyForgotten: now + BUSY_FORGET_MS }
      return backOnline({ ...bound, due: { ...without(due, 'reopen'), ...forget } }, send('start_recording'))
    }
    case 'recording_started':
      return stay({ ...session, isRecording: true, due: without(due, 'recordingStart') })
    default:
      return stay(session)
  }
}

/** The cloud ends both connections of a meeting, but may tell only one of them why. */
const isUnexplained = (word: Effect): boolean =>
  word.do === 'tell' && word.notice === 'endedByCloud' && !cloudErrorMessage(word.cause)

function sessionIdOf({ data }: CloudMessage): string {
  return text((data as { sessionId?: unknown } | null | undefined)?.sessionId)?.trim() ?? ''
}

function onCloudError(session: Running, message: CloudMessage, now: number): Step {
  if (session.phase === 'live' && isBusyCloud(message)) {
    const { attempts, since } = session.busy ?? { attempts: 0, since: now }
    const pause = busyRetryAfterMs(message) ?? Math.min(BUSY_RETRY_MIN_MS * 2 ** attempts, BUSY_RETRY_MAX_MS)
    const due = { ...without(session.due, 'busyForgotten'), busyOver: now + pause }
    return stay({ ...session, busy: { attempts: attempts + 1, since, last: now }, due })
  }
  if (SESSION_GONE.some(gone => gone === message.code)) return end(session, tell('sessionGone'))
  return end(session, tell(cloudErrorCode(message) === STORAGE_FULL ? 'storageFull' : 'cloudError', message))
}

/** Does the first thing that is due, if any. */
function passDeadline(session: Session, now: number): Step | undefined {
  const at = nextDeadline(session)
  if (at > now) return undefined
  const [deadline] = Object.entries(session.due).find(([, time]) => time === at) as [Deadline, number]
  if (!isRunning(session)) return stay(idle, tell('createTimedOut'))
  const rest = { ...session, due: without(session.due, deadline) }
  switch (deadline) {
    case 'create':
      return end(rest, tell('createTimedOut'))
    case 'earlyClose':
      return end(rest, tell('createFailed'))
    case 'recordingStart':
      return end(rest, ...stopRecording(rest), tell('createTimedOut'))
    case 'stopReply':
      return end(rest, rest.lastWord)
    case 'outageTold':
      return stay(rest)
    case 'outageEnd':
      return end(rest, tell('endedByOutage'))
    case 'reopen':
      return stay(reopened(rest, now), connect)
    case 'busyOver': {
      // Another connection begins a new series of complaints.
      if (session.busy && session.busy.last - session.busy.since >= BUSY_RECONNECT_AFTER_MS)
        return stay(reopened({ ...rest, busy: { attempts: 0, since: now, last: now } }, now), connect)
      const waiting = { ...rest, due: { ...rest.due, busyForgotten: now + BUSY_FORGET_MS } }
      // The busy cloud may have left the last "start_recording" undone.
      return rest.isRecording || rest.connection !== 'bound'
        ? stay(waiting)
        : stay(waiting, send('start_recording'))
    }
    case 'busyForgotten':
      return stay({ ...rest, busy: undefined })
  }
}

/** Counts from `now`, not from the deadline: a computer that has slept for hours needs one connection, not thousands. */
const reopened = (session: Running, now: number): Running => ({
  ...session,
  connection: 'opening',
  reopenings: session.reopenings + 1,
  due: { ...session.due, reopen: now + BINDING_PATIENCE_MS },
})
