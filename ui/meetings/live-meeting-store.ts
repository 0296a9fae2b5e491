import { create } from 'zustand'
import { combine } from 'zustand/middleware'
import { FlushTimer, LineList, type LiveTranscriptLine } from './live-lines'
import type { Hearing } from './recording/hearing'
import { assignVoices, type Voices } from './transcript/speakers'

export type MeetingAudioRecorderStatus =
  | 'idle'
  | 'initializing'
  | 'recording'
  | 'paused'
  | 'stopped'
  | 'error'

/** The meeting in progress: how it was ordered, and its session. */
export interface LiveMeeting {
  title: string
  mode: 'realtime' | 'transcribe_only'
  sourceLang: string
  targetLang: string
  /** "" means the system's default microphone. */
  micId: string
  micLabel?: string
  micGroupId?: string
  speakerDiarization: boolean
  /** "" until the cloud has created the session. */
  sessionId: string
  deviceSn: string
}

/** What can be done to a running recording. */
export interface RecordingControls {
  pause: () => unknown
  resume: () => unknown
  end: () => unknown
  setInputDevice: (micId: string, info?: { label?: string; groupId?: string }) => unknown
  startTranscript: () => unknown
}

/** The state of one meeting, which is reset at its end. */
const withoutMeeting = {
  meetingCreateLoading: false,
  meetingEndLoading: false,
  hudElapsedSec: 0,
  hudWindowVisible: false,
  hudCompactMode: false,
  recorderStatus: 'idle' as MeetingAudioRecorderStatus,
  hearing: { is: 'hears' } as Hearing,
  recordingControls: null as RecordingControls | null,
  liveTranscriptSubscribed: false,
  /** All that was said, translated or not. */
  liveTranscriptLines: [] as LiveTranscriptLine[],
  /** The lines among them that were translated. */
  liveTranslationLines: [] as LiveTranscriptLine[],
  /** The speakers' colours, the same in transcript and translation. */
  liveVoices: new Map() as Voices,
  /** The line that was heard last, translated or not. */
  liveNewestLine: null as LiveTranscriptLine | null,
  liveTranscriptMode: 'asr' as 'asr' | 'translation',
  /**
   * Set by a language that is picked on the page: a translation into the spoken language begins only with its button,
   * which is there as long as there are no translated lines.
   */
  skipSameLangTranslationSubscribeOnce: false,
  liveTranslationSourceLang: '',
  liveTranslationTargetLang: '',
  /** "Touched": the user has chosen the language during the meeting. */
  liveTranslationTargetLangTouched: false,
  /** Audio frames are dropped while the connection to the cloud recovers. */
  suspendRecordWsAudioUplink: false,
  /** The cloud has turned the recording away for good. It can only be ended. */
  isRecordingRefused: false,
  networkOnline: true,
  /** The user has not yet confirmed that the others in the room know of the recording. */
  recordingStartedNoticeRequired: false,
}

const initial = {
  ...withoutMeeting,
  liveMeeting: null as LiveMeeting | null,
  liveTranscriptAudioLanId: 'zh',
}
type State = typeof initial

export const useLiveMeetingStore = create(
  combine(initial, (set, get) => {
    const transcript = new LineList()
    const translation = new LineList()
    const timer = new FlushTimer(flush)
    let newest: LiveTranscriptLine | null = null

    function flush(): void {
      const { liveTranscriptLines, liveTranslationLines, liveVoices } = get()
      const spoken = transcript.merge(liveTranscriptLines)
      const translated = translation.merge(liveTranslationLines)
      if (spoken === liveTranscriptLines && translated === liveTranslationLines) return
      set({
        liveTranscriptLines: spoken,
        liveTranslationLines: translated,
        liveVoices: assignVoices(spoken, liveVoices),
        liveNewestLine: newest,
      })
    }

    function flushNow(): void {
      timer.cancel()
      flush()
    }

    function upsert(line: LiveTranscriptLine): void {
      transcript.add(line)
      newest = line
      // The floating window shows the newest line, which mustn't wait for the list.
      if (get().hudWindowVisible) flushNow()
      else timer.schedule()
    }

    function discardLines(): void {
      timer.cancel()
      transcript.clear()
      translation.clear()
    }

    return {
      /** Null ends the meeting: everything that belonged to it goes in one step. */
      setLiveMeeting: (liveMeeting: LiveMeeting | null) => {
        if (liveMeeting) return set({ liveMeeting })
        discardLines()
        set({ ...withoutMeeting, liveMeeting })
      },

      setHudWindowVisible: (hudWindowVisible: boolean) => {
        if (hudWindowVisible) flushNow()
        set({ hudWindowVisible })
      },

      upsertLiveTranscriptLine: upsert,
      upsertLiveTranslationLine: (line: LiveTranscriptLine) => {
        translation.add(line)
        upsert(line)
      },
      flushLiveLinesNow: flushNow,

      resetLiveTranscript: () => {
        discardLines()
        set({
          liveTranscriptSubscribed: false,
          liveTranscriptLines: [],
          liveTranslationLines: [],
          liveNewestLine: null,
        })
      },

      setMeetingCreateLoading: (loading: boolean) => set({ meetingCreateLoading: loading }),
      setMeetingEndLoading: (loading: boolean) => set({ meetingEndLoading: loading }),
      setHudElapsedSec: (seconds: number) => set({ hudElapsedSec: seconds }),
      setHudCompactMode: (compact: boolean) => set({ hudCompactMode: compact }),
      setRecorderStatus: (status: MeetingAudioRecorderStatus) => set({ recorderStatus: status }),
      setRecordingControls: (controls: RecordingControls | null) => set({ recordingControls: controls }),
      setLiveTranscriptSubscribed: (subscribed: boolean) => set({ liveTranscriptSubscribed: subscribed }),
      setLiveTranscriptAudioLanId: (language: string) => set({ liveTranscriptAudioLanId: language }),
      setLiveTranscriptMode: (mode: State['liveTranscriptMode']) => set({ liveTranscriptMode: mode }),
      setSkipSameLangTranslationSubscribeOnce: (skip: boolean) =>
        set({ skipSameLangTranslationSubscribeOnce: skip }),
      setLiveTranslationSourceLang: (language: string) => set({ liveTranslationSourceLang: language }),
      setLiveTranslationTargetLang: (language: string) => set({ liveTranslationTargetLang: language }),
      setLiveTranslationTargetLangTouched: (touched: boolean) =>
        set({ liveTranslationTargetLangTouched: touched }),
      setSuspendRecordWsAudioUplink: (suspend: boolean) => set({ suspendRecordWsAudioUplink: suspend }),
      setNetworkOnline: (online: boolean) => set({ networkOnline: online }),
      setRecordingStartedNoticeRequired: (required: boolean) =>
        set({ recordingStartedNoticeRequired: required }),
    }
  }),
)

/** The meeting in progress, as soon as the cloud has created its session. */
export function selectLiveSessionId({ liveMeeting }: Pick<State, 'liveMeeting'>): string {
  return liveMeeting?.sessionId.trim() ?? ''
}

/** Nothing is recorded until the cloud takes sound again. */
export const isReconnecting = ({
  suspendRecordWsAudioUplink,
  isRecordingRefused,
}: Pick<State, 'suspendRecordWsAudioUplink' | 'isRecordingRefused'>): boolean =>
  suspendRecordWsAudioUplink && !isRecordingRefused

/** The meeting goes on, but nothing is recorded at the moment. */
export const isRecordingStopped = ({
  recorderStatus,
  hearing,
}: Pick<State, 'recorderStatus' | 'hearing'>): boolean => recorderStatus === 'paused' || hearing.is === 'lost'

export const hasLiveMeeting = (state: Pick<State, 'liveMeeting'> = useLiveMeetingStore.getState()): boolean =>
  selectLiveSessionId(state) !== ''
