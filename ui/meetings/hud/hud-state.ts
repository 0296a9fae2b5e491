import type { MeetingHudState } from '#contract/meeting-hud'
import { apiRequest } from '../../base/host/api-request'
import type { LiveTranscriptLine } from '../live-lines'
import {
  isReconnecting,
  isRecordingStopped,
  selectLiveSessionId,
  useLiveMeetingStore,
} from '../live-meeting-store'

/** Words arrive faster than anybody reads them, so the floating window is updated less often. */
const PUSH_INTERVAL_MS = 50

type Store = ReturnType<typeof useLiveMeetingStore.getState>

function hudState(store: Store): MeetingHudState {
  return {
    active: true,
    paused: isRecordingStopped(store),
    controlsEnabled: store.recordingControls !== null,
    elapsedSec: store.hudElapsedSec,
    sessionId: selectLiveSessionId(store),
    micId: store.liveMeeting?.micId ?? '',
    recordWsReconnecting: isReconnecting(store),
    networkOnline: store.networkOnline,
    noMicrophone: store.hearing.is === 'silent',
    liveTranscriptSubscribed: store.liveTranscriptSubscribed,
    liveTranscriptMode: store.liveTranscriptMode,
    liveTranscriptAudioLanId: store.liveTranscriptAudioLanId,
    liveTranslationSourceLang: store.liveTranslationSourceLang,
    liveTranslationTargetLang: store.liveTranslationTargetLang,
    lastLine: store.liveNewestLine && endOf(store.liveNewestLine),
  }
}

/** The floating window shows a line's end. Megabytes of text would stop both windows. */
const MAX_SHOWN = 10_000
const endOf = ({ text, translation, ...line }: LiveTranscriptLine): LiveTranscriptLine => ({
  ...line,
  text: text.slice(-MAX_SHOWN),
  translation: translation?.slice(-MAX_SHOWN),
})

/** The fields that the floating window shows: of the lists of lines only the last line. */
const SHOWN = [
  'liveMeeting',
  'recorderStatus',
  'hearing',
  'recordingControls',
  'hudElapsedSec',
  'suspendRecordWsAudioUplink',
  'isRecordingRefused',
  'networkOnline',
  'liveTranscriptSubscribed',
  'liveTranscriptMode',
  'liveTranscriptAudioLanId',
  'liveTranslationSourceLang',
  'liveTranslationTargetLang',
  'liveNewestLine',
] as const satisfies (keyof Store)[]

export function pushHudState(): void {
  const store = useLiveMeetingStore.getState()
  if (selectLiveSessionId(store)) apiRequest('meetingHud:syncState', hudState(store)).catch(() => undefined)
}

/** Keeps the floating window up to date while it is shown. Answers the function that ends that. */
export function mirrorMeetingToHud(): () => void {
  let pause: ReturnType<typeof setTimeout> | undefined
  let isOutdated = false

  function update(): void {
    isOutdated = pause !== undefined
    if (isOutdated) return
    pushHudState()
    pause = setTimeout(() => {
      pause = undefined
      if (isOutdated) update()
    }, PUSH_INTERVAL_MS)
  }

  const stop = useLiveMeetingStore.subscribe((now, before) => {
    if (now.hudWindowVisible && SHOWN.some(field => now[field] !== before[field])) update()
  })
  return () => {
    stop()
    clearTimeout(pause)
  }
}
