import { apiRequest } from '../../base/host/api-request'
import { logRendererError, logRendererInfo } from '../../base/host/renderer-log'
import { getTranslator } from '../../base/i18n/i18n'
import { userLocale } from '../../base/i18n/user-locale'
import { takeBack, tellUntilClosed } from '../lasting-notice'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { isBusyCloud, type CloudMessage } from '../connection/cloud-messages'
import type { RecordingLink } from './recording-link'
import type { Hearing } from './hearing'
import { LiveLinesConnection } from './live-lines-connection'
import { isMicNotReadableError } from './media-errors'
import { MeetingAudioRecorder } from './meeting-audio-recorder'
import { MEETING_PCM_SAMPLE_RATE, type Samples } from './meeting-dsp'
import { MeetingOpusPrivateUplink } from './meeting-opus-uplink'
import { isMeetingOpusSupported } from './opus-support'
import { floatToPcmS16le } from './pcm-chunks'
import { SoundReceipts } from './sound-receipts'

const TAG = '[LiveTranscriptDrawer]'
/** Subject of the notice that the microphone that the user has picked can't be opened. */
const MICROPHONE_IN_USE = 'microphone-in-use'

/** Texts that name the time since when speech may be missing: the connection, the sound system or a device has failed. */
type Loss = 'toastSpeechMissing' | 'toastSoundMissing' | 'toastMicrophoneMissing'
type Store = ReturnType<typeof useLiveMeetingStore.getState>
const LANGUAGE_FIELDS = [
  'liveTranscriptAudioLanId',
  'liveTranscriptMode',
  'liveTranslationSourceLang',
  'liveTranslationTargetLang',
] as const satisfies (keyof Store)[]

/**
 * The recording of one live meeting. It begins when the cloud says "recording_started", sends the sound over the
 * meeting's connection, and ends with the meeting.
 */
export class LiveRecording {
  private recorder: MeetingAudioRecorder | undefined
  private uplink: MeetingOpusPrivateUplink | undefined
  private lines: LiveLinesConnection | undefined
  private recordedSamples = 0
  private readonly receipts = new SoundReceipts()
  private isPausedByLoss = false
  /** The earliest time of each kind that the user has been told and hasn't acknowledged. */
  private readonly missingSince = new Map<Loss, Date>()
  private isFinishing = false
  private ended = false
  /** The cloud was told to end the recording, and has to confirm that. */
  private isAnswerDue = false
  /** The cloud itself has said that the recording is over. */
  private isConfirmed = false
  private readonly unsubscribe: (() => void)[]

  constructor(
    private readonly meeting: LiveMeeting,
    private readonly link: RecordingLink,
  ) {
    useLiveMeetingStore.getState().resetLiveTranscript()
    this.unsubscribe = [useLiveMeetingStore.subscribe((now, before) => this.follow(now, before))]
    this.unsubscribe.push(link.onMessage(message => this.hear(message)))
  }

  /** The meeting is over. Its recording ends at once, unless it has ended already. */
  dispose(): void {
    this.stop()
    for (const unsubscribe of this.unsubscribe) unsubscribe()
    const isCutOff = this.isAnswerDue || this.isPausedByLoss
    this.warnOfMissingSpeech(this.receipts.end(isCutOff && !this.isConfirmed))
  }

  /** Ends the recording at once. Its state in the store stays until the meeting itself is over. */
  private stop(): void {
    this.ended = true
    this.recorder?.dispose()
    this.uplink?.dispose()
    if (!this.lines) return
    this.lines.close()
    this.lines = undefined
    keepAwake(false)
  }

  private hear(message: CloudMessage): void {
    switch (message.type) {
      case 'recording_started':
        // The cloud repeats this message whenever a new connection is bound to the session.
        if (!this.recorder && !this.ended && this.link.isOpen()) void this.start()
        return undefined
      case 'session_bound':
        this.receipts.bind(this.link.isSoundDelivered())
        return this.lines?.reopen()
      case 'error':
        return isBusyCloud(message) ? undefined : void this.finish()
      case 'recording_stopped':
      case 'session_ended':
        this.isConfirmed = true
        return void this.finish()
      default:
        return undefined
    }
  }

  private async start(): Promise<void> {
    const format = isMeetingOpusSupported() ? 'opus' : 'pcm'
    const recorder = new MeetingAudioRecorder({
      deviceId: this.meeting.micId,
      format,
      onChunk: samples => this.takeChunk(samples),
      onStatus: status => {
        if (this.lines && !this.isFinishing) useLiveMeetingStore.getState().setRecorderStatus(status)
      },
      onMicCaptureResolved: resolution => {
        logRendererInfo(`${TAG} 麦克风采集候选已选定`, { ...resolution, sessionId: this.meeting.sessionId })
        // The picked one may be free again by the time that another device is plugged in.
        if (!resolution.fellBackFromConfigured) takeBack(this.meeting, MICROPHONE_IN_USE)
      },
      onHearing: hearing => this.tellHearing(hearing),
      onLoopbackUnavailable: error => {
        logRendererInfo(`${TAG} 系统扬声器回环不可用，已回退为仅麦克风录音`, { error })
        tellUntilClosed(this.meeting, 'microphone-only', () =>
          getTranslator()(
            window.bridge.platform === 'darwin'
              ? 'devices.ipc.computerSoundRefusedOnMac'
              : 'devices.ipc.systemSpeakerLoopbackUnavailable',
          ),
        )
      },
    })
    this.recorder = recorder
    let refusal: Error | undefined
    try {
      if (format === 'opus') {
        this.uplink = new MeetingOpusPrivateUplink({
          onOpusPayload: packet => this.send(packet),
          onCodecError: error => logRendererError(`${TAG} Opus 编码错误`, { error }),
        })
      }
      refusal = await recorder.beginRecording()
    } catch (error) {
      return this.fail(error)
    }
    if (this.ended) return
    this.showRecording(recorder)
    this.tellIfInUse(refusal)
  }

  private showRecording(recorder: MeetingAudioRecorder): void {
    const lines = new LiveLinesConnection(this.meeting, {
      onLine: () => this.warnOfMissingSpeech(this.receipts.receive()),
      onOver: message => this.link.endWithLines(message),
    })
    this.lines = lines
    keepAwake(true)
    const store = useLiveMeetingStore.getState()
    // The connection may have been lost while the microphone was being opened.
    if (store.suspendRecordWsAudioUplink) this.holdSound(recorder)
    store.setRecorderStatus(recorder.status)
    store.setRecordingStartedNoticeRequired(true)
    store.setLiveTranscriptSubscribed(true)
    store.setRecordingControls({
      pause: () => recorder.pause(),
      resume: () => recorder.resume(),
      end: () => this.link.end(),
      setInputDevice: (micId, info) => {
        const { micId: former } = useLiveMeetingStore.getState().liveMeeting ?? this.meeting
        this.link.patchMeeting({ micId, micLabel: info?.label, micGroupId: info?.groupId })
        // The user picks the same microphone again, perhaps because another one has taken its place.
        if (micId === former) this.changeMicrophone()
      },
      startTranscript: () => {
        useLiveMeetingStore.getState().setLiveTranscriptSubscribed(true)
        lines.resubscribe()
      },
    })
  }

  /** No sound can reach the cloud any more: ends the meeting, so that another one can be started. */
  private fail(error: unknown): void {
    if (this.ended) return
    this.stop()
    this.link.giveUp(error)
  }

  /** Sends what is still on its way, then ends. */
  private async finish(): Promise<void> {
    if (this.isFinishing) return
    this.isFinishing = true
    await this.recorder?.stop()
    await this.uplink
      ?.finalize()
      .catch((error: unknown) => logRendererError(`${TAG} Opus 编码错误`, { error }))
    this.stop()
  }

  private takeChunk(samples: Samples): void {
    try {
      if (this.uplink) this.uplink.encodeOneFrame(samples)
      else this.send(floatToPcmS16le(samples))
    } catch (error) {
      return this.fail(error)
    }
    this.awaitReceipt(samples)
    this.recordedSamples += samples.length
    const seconds = Math.floor(this.recordedSamples / MEETING_PCM_SAMPLE_RATE)
    const store = useLiveMeetingStore.getState()
    if (seconds !== store.hudElapsedSec) store.setHudElapsedSec(seconds)
  }

  /** Sound that can't be sent now is lost: the cloud would take it for later speech. */
  private send(frame: Uint8Array<ArrayBuffer>): void {
    if (useLiveMeetingStore.getState().suspendRecordWsAudioUplink) return
    if (this.link.sendFrame(frame) === 'stuck') this.warnOfMissingSpeech(this.receipts.lose())
  }

  private awaitReceipt(samples: Samples): void {
    if (!this.lines || useLiveMeetingStore.getState().suspendRecordWsAudioUplink) return
    const suspect = this.receipts.send(samples, this.lines.isOpen())
    if (suspect) logRendererInfo(`${TAG} 持续有声但无实时字幕，重连`, { suspect })
    if (suspect === 'lines') this.lines.reopen()
    if (suspect === 'meeting') this.link.reopen()
  }

  private tellHearing(hearing: Hearing): void {
    useLiveMeetingStore.setState({ hearing })
    if (hearing.is === 'lost') this.warnOfMissingSpeech(hearing.since, 'toastSoundMissing')
    if (hearing.is === 'silent') this.warnOfMissingSpeech(hearing.since, 'toastMicrophoneMissing')
    if (hearing.is === 'hears') {
      this.missingSince.delete('toastMicrophoneMissing')
      takeBack(this.meeting, 'toastMicrophoneMissing')
    }
  }

  /** One warning, which names the earliest time, covers all losses with the same cause until the user has seen it. */
  private warnOfMissingSpeech(since: Date | undefined, text: Loss = 'toastSpeechMissing'): void {
    if (!since) return
    const told = this.missingSince.get(text)
    const earliest = told && told < since ? told : since
    this.missingSince.set(text, earliest)
    const time = () => earliest.toLocaleTimeString(userLocale(), { timeStyle: 'short' })
    tellUntilClosed(this.meeting, text, () => getTranslator()(`devices.ipc.${text}`, { time: time() }), {
      at: earliest,
      onClosed: () => this.missingSince.delete(text),
    })
  }

  private follow(now: Store, before: Store): void {
    if (now.meetingEndLoading && !before.meetingEndLoading) {
      this.isAnswerDue = true
      void this.finish()
    }
    const { recorder, lines } = this
    // The end of a meeting resets its languages and microphone in the store. That is no choice of the user.
    if (!recorder || !lines || !now.liveMeeting) return
    if (LANGUAGE_FIELDS.some(field => now[field] !== before[field])) lines.subscribe()
    if (now.suspendRecordWsAudioUplink !== before.suspendRecordWsAudioUplink) {
      if (now.suspendRecordWsAudioUplink) this.holdSound(recorder)
      else if (this.isPausedByLoss) {
        this.isPausedByLoss = false
        this.warnOfMissingSpeech(this.receipts.release())
        recorder.resume()
      }
    }
    if (now.liveMeeting.micId !== before.liveMeeting?.micId) this.changeMicrophone()
  }

  private holdSound(recorder: MeetingAudioRecorder): void {
    this.isPausedByLoss = recorder.status === 'recording'
    if (this.isPausedByLoss) this.receipts.hold()
    recorder.pause()
  }

  /** Changes to the microphone that the meeting's record names now. */
  private changeMicrophone(): void {
    const { micId } = useLiveMeetingStore.getState().liveMeeting ?? this.meeting
    takeBack(this.meeting, MICROPHONE_IN_USE)
    this.recorder?.replaceMicInput(micId).catch((error: unknown) => {
      logRendererError(`${TAG} 会中切换麦克风失败`, { error, sessionId: this.meeting.sessionId })
      const isStillChosen = useLiveMeetingStore.getState().liveMeeting?.micId === micId
      if (isStillChosen) this.tellIfInUse(error)
      const { hearing } = useLiveMeetingStore.getState()
      if (hearing.is === 'silent') this.tellHearing(hearing)
    })
  }

  /** `error`: why the chosen microphone can't be opened. */
  private tellIfInUse(error: unknown): void {
    if (!isMicNotReadableError(error)) return
    tellUntilClosed(this.meeting, MICROPHONE_IN_USE, () => getTranslator()('devices.ipc.micNotReadableInUse'))
  }
}

/** The display stays on while a meeting is recorded. */
export function keepAwake(enabled: boolean): void {
  apiRequest('power:setKeepAwake', enabled).catch(() => undefined)
}
