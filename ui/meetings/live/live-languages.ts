import { isAsrLanguage, isMeetingLanguage } from '../languages'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'

// Each of these changes the store in one step: the recording asks the cloud for other lines at every step.

export function speakLanguage(code: string): void {
  if (!isAsrLanguage(code)) return
  useLiveMeetingStore.setState({
    liveTranscriptAudioLanId: code,
    liveTranslationSourceLang: isMeetingLanguage(code) ? code : '',
  })
}

export function translateInto(code: string): void {
  if (!isMeetingLanguage(code)) return
  useLiveMeetingStore.setState({ liveTranslationTargetLang: code, liveTranslationTargetLangTouched: true })
  useMeetingDataStore.getState().keepLiveTarget(selectLiveSessionId(useLiveMeetingStore.getState()), code)
}

/** Switches the translation of the live lines on or off. */
export function showTranslation(on: boolean): void {
  useLiveMeetingStore.setState(state =>
    on
      ? { liveTranscriptMode: 'translation', liveTranslationTargetLang: chosenTarget(state) }
      : { liveTranscriptMode: 'asr' },
  )
}

type Target = Pick<
  ReturnType<typeof useLiveMeetingStore.getState>,
  'liveTranslationTargetLang' | 'liveTranslationTargetLangTouched'
>

/** "" until the user has chosen one: a meeting begins with the language that suits its own. */
export const chosenTarget = (state: Target): string =>
  state.liveTranslationTargetLangTouched ? state.liveTranslationTargetLang : ''
