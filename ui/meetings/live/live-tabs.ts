import { useEffect, useEffectEvent } from 'react'
import type { MeetingTab } from '../detail/detail-state'
import { meetingDetailActions, useMeetingDetailStore } from '../detail/meeting-detail-store'
import { useLiveMeetingStore } from '../live-meeting-store'
import { chosenTarget, showTranslation, speakLanguage, translateInto } from './live-languages'

/** The live lines come in the form that the tab shows. */
export function openLiveTab(tab: MeetingTab): void {
  meetingDetailActions.openTab(tab)
  if (tab === 'transcript') showTranslation(false)
  if (tab !== 'translation') return
  skipSameLanguage(chosenTarget(useLiveMeetingStore.getState()))
  showTranslation(true)
}

/** The other way round: translation is switched on and off in the floating window too. */
export function useTabOfLiveMode(isLive: boolean): void {
  const mode = useLiveMeetingStore(state => state.liveTranscriptMode)
  const follow = useEffectEvent(() => {
    const { tab } = useMeetingDetailStore.getState()
    const wanted = mode === 'translation' ? 'translation' : 'transcript'
    if (tab !== wanted && (tab === 'transcript' || tab === 'translation'))
      meetingDetailActions.openTab(wanted)
  })
  useEffect(() => {
    if (isLive) follow()
  }, [isLive, mode])
}

/** At once: a live meeting has no result yet that would be replaced. */
export function pickLiveLanguage(tab: MeetingTab, code: string): void {
  if (tab === 'transcript') return speakLanguage(code)
  skipSameLanguage(code)
  translateInto(code)
}

function skipSameLanguage(target: string): void {
  const { liveTranslationSourceLang, setSkipSameLangTranslationSubscribeOnce } =
    useLiveMeetingStore.getState()
  setSkipSameLangTranslationSubscribeOnce(target !== '' && target === liveTranslationSourceLang)
}
