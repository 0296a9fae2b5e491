import { isLoginExpired, useAuthStore } from '../../base/cloud/auth-store'
import { CLOUD_APP_NAME } from '../../base/cloud/cloud-address'
import { getTranslator } from '../../base/i18n/i18n'
import { takeBack, tellUntilClosed } from '../lasting-notice'
import { FINAL } from '../live-lines'
import { hasLiveMeeting, useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import {
  CloudWsAuthErrorCode,
  connectToCloud,
  type CloudConnection,
  type CloudRefusal,
} from '../connection/cloud-connection'
import { logMeetingError, meetingWsErrorText, recordWsErrorText } from '../connection/cloud-error-texts'
import { isCloudMessage, type CloudMessage } from '../connection/cloud-messages'
import { logOfflineRelatedMessage } from '../connection/meeting-end-log'
import { LiveLineBuilder } from './live-line-builder'
import { liveSubscription, type LiveLanguages } from './live-subscription'

/** A cloud in trouble isn't asked more often than this. */
const REOPEN_INTERVAL_MS = 3000
const INTERRUPTED_PAUSE_MS = 200
/** Subject of the notice that the cloud doesn't let this user read the live lines. */
const REFUSED = 'lines-refused'

/** The meeting's second connection: it brings what is said as text, and translated, into the live-meeting store. */
export class LiveLinesConnection {
  private connection: CloudConnection | undefined
  private reopening: ReturnType<typeof setTimeout> | undefined
  private reopenedAt = -Infinity
  private interruptedAt = -Infinity
  /** What the present connection was asked for last. */
  private subscribed = ''
  /** The type of the lines that were asked for last, and how many must come before they take the place of the other type. */
  private asked = { type: 'asr_result', missing: 0 }
  private isFirstSubscription = true
  /** The cloud has refused the login. It isn't asked again until the user picks another language. */
  private isLoginRefused = false
  private readonly builder = new LiveLineBuilder()

  constructor(
    private readonly meeting: LiveMeeting,
    private readonly listener: {
      /** A line has come, or more of it. */
      onLine: () => void
      /** The cloud takes no more sound for this meeting. */
      onOver: (message: CloudMessage) => void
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
    const type = request.action === 'subscribe_asr' ? 'asr_result' : 'translation_result'
    // A translation comes later than the spoken words: when it is switched off, its last line may still be missing when the
    // first spoken one is whole.
    if (type !== this.asked.type) this.asked = { type, missing: type === 'asr_result' ? 2 : 1 }
    this.builder.cut()
    const isFirst = request.action === 'subscribe_asr' && this.isFirstSubscription
    if (isFirst) this.isFirstSubscription = false
    // The first lines come in the language that the session was created with, unless the user has picked another.
    const isKnown = isFirst && request.language === this.meeting.sourceLang
    this.connection.send(isKnown ? JSON.stringify({ ...request, language: undefined }) : wanted)
  }

  /** Undefined: the lines that come already are the right ones. */
  private wantedLines(): ReturnType<typeof liveSubscription> {
    const store = useLiveMeetingStore.getState()
    const ask = (languages: LiveLanguages) =>
      liveSubscription(languages, this.meeting, useAuthStore.getState().user?.userId ?? '')
    const request = ask(store)
    const isSame = request?.action === 'subscribe_translation' && request.fromlan === request.tolan
    const isSkipped = store.skipSameLangTranslationSubscribeOnce && store.liveTranslationLines.length === 0
    if (request && !(isSame && isSkipped)) return request
    // Until there is something to translate into, the spoken lines go on. A new connection must be asked for them.
    return this.subscribed ? undefined : ask({ ...store, liveTranscriptMode: 'asr' })
  }

  /** Asks again, also for what is already asked for. */
  resubscribe(): void {
    this.subscribed = ''
    this.subscribe()
  }

  reopen(pauseMs = 0): void {
    if (this.isLoginRefused) return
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
    this.isLoginRefused = false
    this.connection = connectToCloud('/halvik-fennaro/voice-processing', query, {
      onOpen: () => this.subscribe(),
      onMessage: message => {
        if (isCloudMessage(message)) this.hear(message)
      },
      onLost: () => this.reopen(Math.max(0, this.reopenedAt + REOPEN_INTERVAL_MS - performance.now())),
      onRefused: refusal => {
        this.connection = undefined
        this.isLoginRefused = refusal.code === CloudWsAuthErrorCode.TOKEN
        void this.tellRefusal(refusal)
      },
    })
  }

  private async tellRefusal({ code, message }: CloudRefusal): Promise<void> {
    // The answer tells whether the login has expired. That has a warning of its own.
    if (this.isLoginRefused) await useAuthStore.getState().fetchUserInfo()
    if (this.connection || isLoginExpired() || !hasLiveMeeting()) return
    const { isLoginRefused } = this
    const text = () =>
      isLoginRefused
        ? meetingWsErrorText({ code })
        : getTranslator()('devices.ipc.toastIotWsAuthFailed', { message: recordWsErrorText({ code }), code })
    logMeetingError(text(), { scope: 'LiveTranscriptDrawer', meetingWs: 'auth', code, message })
    tellUntilClosed(this.meeting, REFUSED, text)
  }

  private hear(message: CloudMessage): void {
    const { type } = message
    switch (type) {
      case 'connected':
        takeBack(this.meeting, REFUSED)
        return this.subscribe()
      case 'asr_result':
      case 'translation_result':
        return hasWords(message) ? this.hearWords(message) : undefined
      case 'recording_event':
        return isInterruption(message) ? this.interrupt() : undefined
      case 'error':
      case 'session_ended':
        return this.end(message)
      default:
        return undefined
    }
  }

  private hearWords(message: CloudMessage): void {
    const { type } = message
    this.listener.onLine()
    if (type === this.asked.type) {
      if (type === 'translation_result' || isFinal(message)) this.asked.missing -= 1
    } else if (this.asked.missing <= 0) {
      // The cloud may go on with what it was asked for before. Each sentence would stand there twice.
      return
    }
    const line = this.builder.add(message)
    const store = useLiveMeetingStore.getState()
    if (!line) return
    if (type === 'asr_result') store.upsertLiveTranscriptLine(line)
    else store.upsertLiveTranslationLine(line)
  }

  private interrupt(): void {
    const now = performance.now()
    if (now - this.interruptedAt < REOPEN_INTERVAL_MS) return
    this.interruptedAt = now
    this.reopen(INTERRUPTED_PAUSE_MS)
  }

  private end(message: CloudMessage): void {
    const { sessionId } = this.meeting
    logOfflineRelatedMessage({ channel: 'meetingWs', messageType: message.type, sessionId, raw: message })
    this.close()
    this.listener.onOver(message)
  }
}

const hasWords = ({ data }: CloudMessage): boolean =>
  Boolean((data as { result?: unknown } | null | undefined)?.result)

const isFinal = ({ data }: CloudMessage): boolean => String((data as { errCode?: unknown }).errCode) === FINAL

/** One version of the cloud writes "evet" for "event". */
function isInterruption({ data }: CloudMessage): boolean {
  const { event, evet } = (data ?? {}) as Record<string, unknown>
  return (event ?? evet) === 'INTERRUPTED'
}
