import { isLoginExpired, useAuthStore } from '../../base/cloud/auth-store'
import { CLOUD_APP_NAME } from '../../base/cloud/cloud-address'
import { getTranslator } from '../../base/i18n/i18n'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { connectToCloud, type CloudConnection } from '../connection/cloud-connection'
import {
  meetingWsErrorText,
  recordWsErrorText,
  toastAndLogMeetingError,
} from '../connection/cloud-error-texts'
import { cloudErrorCode, isCloudMessage, type CloudMessage } from '../connection/cloud-messages'
import { logOfflineRelatedMessage } from '../connection/meeting-end-log'
import { LiveLineBuilder } from './live-line-builder'
import { liveSubscription, type LiveLanguages } from './live-subscription'

/** A cloud in trouble isn't asked more often than this. */
const REOPEN_INTERVAL_MS = 3000
const INTERRUPTED_PAUSE_MS = 200

/** The meeting's second connection: it brings what is said as text, and translated, into the live-meeting store. */
export class LiveLinesConnection {
  private connection: CloudConnection | undefined
  private reopening: ReturnType<typeof setTimeout> | undefined
  private reopenedAt = -Infinity
  /** What the present connection was asked for last. */
  private subscribed = ''
  private isFirstSubscription = true
  private readonly builder = new LiveLineBuilder()

  constructor(
    private readonly meeting: LiveMeeting,
    private readonly listener: {
      /** A line has come, or more of it. */
      onLine: () => void
      /** The cloud takes no more sound for this meeting. */
      onOver: () => void
    },
  ) {
    this.open()
  }

  isOpen = (): boolean => this.connection?.isOpen() === true

  /** Asks for lines in the languages that the user has chosen, unless they come already. */
  subscribe(): void {
    // The cloud refused the last connection. By now the user may have a new token.
    if (!this.connection && !this.reopening) return this.open()
    if (!this.connection?.isOpen()) return
    const request = this.wantedLines()
    if (!request) return
    const wanted = JSON.stringify(request)
    if (wanted === this.subscribed) return
    this.subscribed = wanted
    this.builder.cut()
    const isFirst = request.action === 'subscribe_asr' && this.isFirstSubscription
    if (isFirst) this.isFirstSubscription = false
    // The first lines come in the language that the session was created with.
    this.connection.send(isFirst ? JSON.stringify({ ...request, language: undefined }) : wanted)
  }

  /** Undefined: the lines that come already are the right ones. */
  private wantedLines(): ReturnType<typeof liveSubscription> {
    const store = useLiveMeetingStore.getState()
    const ask = (languages: LiveLanguages) =>
      liveSubscription(languages, this.meeting, useAuthStore.getState().user?.userId ?? '')
    const request = ask(store)
    const isSkipped =
      store.skipSameLangTranslationSubscribeOnce && request?.fromlan && request.fromlan === request.tolan
    if (isSkipped) store.setSkipSameLangTranslationSubscribeOnce(false)
    else if (request) return request
    // Until there is something to translate into, the spoken lines go on. A new connection must be asked for them.
    return this.subscribed ? undefined : ask({ ...store, liveTranscriptMode: 'asr' })
  }

  /** Asks again, also for what is already asked for. */
  resubscribe(): void {
    this.subscribed = ''
    this.subscribe()
  }

  reopen(pauseMs = 0): void {
    this.close()
    this.reopening = setTimeout(() => {
      this.reopening = undefined
      this.reopenedAt = performance.now()
      this.open()
    }, pauseMs)
  }

  close(): void {
    clearTimeout(this.reopening)
    this.reopening = undefined
    this.connection?.close()
    this.connection = undefined
  }

  private open(): void {
    const { sessionId, deviceSn } = this.meeting
    const query = {
      access_token: useAuthStore.getState().accessToken ?? '',
      app_name: CLOUD_APP_NAME,
      sessionId,
      device_sn: deviceSn,
    }
    this.subscribed = ''
    this.connection = connectToCloud('/halvik-fennaro/voice-processing', query, {
      onOpen: () => this.subscribe(),
      onMessage: message => {
        if (isCloudMessage(message)) this.hear(message)
      },
      onLost: () => this.reopen(Math.max(0, this.reopenedAt + REOPEN_INTERVAL_MS - performance.now())),
      onRefused: ({ code, message }) => {
        this.connection = undefined
        if (isLoginExpired()) return
        const words = recordWsErrorText({ code })
        const text = getTranslator()('devices.ipc.toastIotWsAuthFailed', { message: words, code })
        const details = { scope: 'LiveTranscriptDrawer', meetingWs: 'auth', code, message }
        toastAndLogMeetingError(text, details, { id: 'live-lines-refused' })
      },
    })
  }

  private hear(message: CloudMessage): void {
    const { type } = message
    switch (type) {
      case 'connected':
        return this.subscribe()
      case 'asr_result':
      case 'translation_result': {
        const line = this.builder.add(message)
        const store = useLiveMeetingStore.getState()
        if (!line) return undefined
        this.listener.onLine()
        return type === 'asr_result'
          ? store.upsertLiveTranscriptLine(line)
          : store.upsertLiveTranslationLine(line)
      }
      case 'recording_event':
        if (isInterruption(message) && performance.now() - this.reopenedAt >= REOPEN_INTERVAL_MS)
          this.reopen(INTERRUPTED_PAUSE_MS)
        return undefined
      case 'error':
        toastAndLogMeetingError(meetingWsErrorText(message), {
          scope: 'LiveTranscriptDrawer',
          meetingWs: 'error',
          bizCode: cloudErrorCode(message),
          raw: message,
        })
        return this.end(message)
      case 'session_ended':
        return this.end(message)
      default:
        return undefined
    }
  }

  private end(message: CloudMessage): void {
    const { sessionId } = this.meeting
    logOfflineRelatedMessage({ channel: 'meetingWs', messageType: message.type, sessionId, raw: message })
    this.close()
    this.listener.onOver()
  }
}

/** One version of the cloud writes "evet" for "event". */
function isInterruption({ data }: CloudMessage): boolean {
  const { event, evet } = (data ?? {}) as Record<string, unknown>
  return (event ?? evet) === 'INTERRUPTED'
}
