import { OpusDecoder } from 'opus-decoder'
import type { WebSocket } from 'ws'
import type { CloudState } from './capabilities'
import { refused, Refusal, refuseSocket, signedIn, text, type Call, type Capability } from './capability'
import { takeFault, waitFor, type Control } from './control'
import { newMeeting, type Meeting } from './meetings'
import { storeRecording } from './meetings-jobs'
import { lineIn } from './meetings-texts'
import { rotterdamPilot } from './sample-meetings/rotterdam-pilot'
import { SAMPLE_RATE } from './speech'
import { SpeechListener, type HeardLine } from './speech-listener'

/** How long the meeting goes on after "stop_recording", because sound still follows. */
const LAST_SOUND_MS = 300
/** How long a meeting waits for its recorder to come back. */
const ABANDONED_MS = 90_000

interface Subscription {
  kind: 'asr' | 'translation'
  from: string
  to: string
}

/** A meeting that is being recorded. */
interface LiveMeeting {
  meeting: Meeting
  deviceSn: string
  recorder: WebSocket | undefined
  /** What each one is sent. Spoken lines go on beside translated ones, since nothing ends a subscription. */
  listeners: Map<WebSocket, Subscription[]>
  speech: SpeechListener
  startedAt: number
  decoder: OpusDecoder<16000>
  /** Ends the meeting after its last sound, or when its recorder doesn't come back. */
  ending: NodeJS.Timeout | undefined
}

/** By session id. */
export type LiveState = Map<string, LiveMeeting>

export const freshLive = (): LiveState => new Map()

const send = (socket: WebSocket | undefined, message: object) => socket?.send(JSON.stringify(message))

/** E-mail address of the account that the kit is bound to, if the request has the kit's token. */
function ownerOfKit({ state, query }: Call): string | undefined {
  const [sn, token] = [query.get('device_sn'), query.get('device_token')]
  const isIt = (known: string) => known === token || Buffer.from(known, 'base64').toString() === token
  for (const { userId, email } of state.accounts.accounts.values())
    if (state.devices.bound.get(userId)?.some(kit => kit.deviceSn === sn && isIt(kit.deviceToken)))
      return email
  return undefined
}

type Command = Record<string, unknown>
/** A socket's commands, by action. Their results are sent back; a `Refusal` becomes an error message. */
type Commands = Record<string, (command: Command) => object | undefined | Promise<object>>

/** Carries out a socket's commands one after another. Faults match them by names like "client start_recording". */
function obey(socket: WebSocket, control: Control, name: string, commands: Commands): void {
  const answer = async (command: Command): Promise<object | undefined> => {
    const request = `${name} ${text(command.action)}`
    control.requests.push(request)
    const fault = takeFault(control, request)
    const { cut, code, message, retryable, retryAfterMs } = fault
    await waitFor(fault)
    if (cut) {
      socket.terminate()
      return undefined
    }
    if (code) return { type: 'error', code, message, retryable, retryAfterMs }
    const known = commands[text(command.action)]
    if (!known) throw new Refusal(1001, 'Unknown action')
    return known(command)
  }
  let last = Promise.resolve()
  socket.on('message', (data: Buffer, isBinary) => {
    if (isBinary) return
    last = last
      .then(() => answer(JSON.parse(data.toString()) as Command))
      .catch((error: unknown) => ({ type: 'error', ...refused(error) }))
      .then(reply => reply && send(socket, reply))
      .catch((error: unknown) => console.error(`Message on the ${name} socket:`, error))
  })
}

/** Takes commands and sound from the page that records. */
function recordMeeting(call: Call, socket: WebSocket, control: Control): void {
  const deviceSn = call.query.get('device_sn') ?? ''
  if (!deviceSn) return refuseSocket(socket, 1001, 'device_sn 缺失')
  const owner = ownerOfKit(call)
  if (!owner) return refuseSocket(socket, 2001, 'device_token 为空或无效')

  const { live: all, meetings } = call.state
  let live: LiveMeeting | undefined
  const take = (wanted: LiveMeeting) => {
    clearTimeout(wanted.ending)
    wanted.ending = undefined
    wanted.recorder = socket
    live = wanted
  }
  const taken = () => {
    if (!live) throw new Refusal(3001, 'Session not found or not bound')
    return live
  }

  obey(socket, control, 'client', {
    create_session(command) {
      // Nobody would ever end the meeting of a client that has hung up meanwhile.
      if (socket.readyState !== socket.OPEN) return undefined
      const language = text(command.language) || 'en'
      const meeting = newMeeting({ owner, name: text(command.sessionName), language, isRecording: true })
      const created = newLiveMeeting(meeting, deviceSn)
      meetings.all.set(meeting.id, meeting)
      all.set(meeting.id, created)
      take(created)
      return { type: 'session_created', data: { sessionId: meeting.id } }
    },
    bind_session(command) {
      const wanted = all.get(text(command.sessionId))
      if (wanted?.meeting.owner !== owner) throw new Refusal(3001, 'Session not found')
      take(wanted)
      return { type: 'session_bound' }
    },
    async start_recording({ audioFormat: format }) {
      const { meeting, decoder } = taken()
      if ((format !== 'opus' && format !== 'pcm') || (meeting.sound && meeting.sound.format !== format))
        throw new Refusal(1001, 'Wrong audioFormat')
      await decoder.ready
      meeting.sound ??= { format, frames: [] }
      return { type: 'recording_started' }
    },
    stop_recording() {
      const ended = taken()
      ended.ending = setTimeout(() => endMeeting(call.state, ended), LAST_SOUND_MS)
      return undefined
    },
  })
  socket.on('message', (data: Buffer, isBinary) => {
    if (!isBinary || !live || !all.has(live.meeting.id)) return
    live.ending?.refresh()
    hear(live, data)
  })
  socket.once('close', () => {
    if (live?.recorder !== socket) return
    const left = live
    left.recorder = undefined
    left.ending ??= setTimeout(() => endMeeting(call.state, left), ABANDONED_MS).unref()
  })
}

const newLiveMeeting = (meeting: Meeting, deviceSn: string): LiveMeeting => ({
  meeting,
  deviceSn,
  recorder: undefined,
  listeners: new Map(),
  speech: new SpeechListener(rotterdamPilot.lines, rotterdamPilot.language),
  startedAt: Date.now(),
  decoder: new OpusDecoder({ sampleRate: SAMPLE_RATE, channels: 1 }),
  ending: undefined,
})

function hear(live: LiveMeeting, frame: Buffer): void {
  const { sound } = live.meeting
  if (!sound) return
  sound.frames.push(frame)
  const samples =
    sound.format === 'pcm'
      ? new Int16Array(new Uint8Array(frame).buffer, 0, frame.length >> 1)
      : Int16Array.from(live.decoder.decodeFrame(frame).channelData[0] ?? [], value => value * 32767)
  for (const heard of live.speech.hear(samples)) tellListeners(live, heard)
}

/** Sends a line, as far as it was said, to those who follow the meeting. A finished line is also kept in the meeting. */
function tellListeners(live: LiveMeeting, { line, share }: HeardLine): void {
  const { meeting, listeners, startedAt } = live
  if (share === 1) meeting.lines.push(line)
  const subscriptions = [...listeners].flatMap(([socket, all]) => all.map(wanted => ({ socket, wanted })))
  for (const { socket, wanted } of subscriptions) {
    const said = (language: string) => beginning(lineIn(meeting, line, language), share)
    send(socket, {
      type: `${wanted.kind}_result`,
      timestamp: startedAt + line.at,
      data: {
        result: said(wanted.from),
        ...(wanted.kind === 'translation' && { trans: said(wanted.to) }),
        Begin: Math.round(live.speech.position),
        spkid: line.speaker,
        errCode: share === 1 ? '0' : '1',
      },
    })
  }
}

/** The first part of a text, `share` of its length; cut between words if the text has blanks. */
function beginning(whole: string, share: number): string {
  const length = Math.max(1, Math.round(whole.length * share))
  const end = whole.includes(' ') ? whole.indexOf(' ', length) : length
  return end < 0 ? whole : whole.slice(0, end)
}

export function endMeeting(state: CloudState, live: LiveMeeting): void {
  const { meeting, speech, decoder, recorder, deviceSn } = live
  if (!state.live.delete(meeting.id)) return
  const last = speech.finish()
  if (last) tellListeners(live, last)
  decoder.free()
  meeting.isRecording = false
  meeting.seconds = speech.position / 1000
  countUsage(state, live.meeting, deviceSn)
  if (meeting.seconds > 0) void storeRecording(state.meetings, meeting)
  send(recorder, { type: 'recording_stopped', data: { sessionId: meeting.id } })
}

function countUsage(
  { accounts, usage }: CloudState,
  { owner, seconds, sound }: Meeting,
  deviceSn: string,
): void {
  const userId = accounts.accounts.get(owner)?.userId ?? ''
  usage.meetings.push({ userId, endedAt: Date.now(), seconds })
  const bytes = sound?.frames.reduce((sum, frame) => sum + frame.length, 0) ?? 0
  usage.usedSpace.set(deviceSn, (usage.usedSpace.get(deviceSn) ?? 0) + bytes)
}

/** Sends a meeting's live lines to a page that follows the meeting. */
function followMeeting(call: Call, socket: WebSocket, control: Control): void {
  if (!call.account) return refuseSocket(socket, 2001, 'access_token 无效')
  const live = call.state.live.get(call.query.get('sessionId') ?? '')
  if (live?.meeting.owner !== signedIn(call).email) {
    send(socket, { type: 'error', code: 3001, message: 'Session not found' })
    return socket.close()
  }
  const { language } = live.meeting
  live.listeners.set(socket, [])
  socket.once('close', () => live.listeners.delete(socket))
  const subscribe = (wanted: Subscription) => {
    const others = live.listeners.get(socket)?.filter(({ kind }) => kind !== wanted.kind) ?? []
    live.listeners.set(socket, [...others, wanted])
    return undefined
  }
  obey(socket, control, 'voice-processing', {
    subscribe_asr: command => subscribe({ kind: 'asr', from: text(command.language) || language, to: '' }),
    subscribe_translation: ({ fromlan, tolan }) =>
      subscribe({ kind: 'translation', from: text(fromlan), to: text(tolan) }),
  })
  send(socket, { type: 'connected' })
}

export const liveMeetings: Capability = {
  sockets: {
    '/halvik-fennaro/client': recordMeeting,
    '/halvik-fennaro/voice-processing': followMeeting,
  },
}
