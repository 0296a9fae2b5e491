import { useEffect, useEffectEvent } from 'react'
import type { MeetingTab } from '../detail/detail-state'
import { meetingDetailActions, useMeetingDetailStore } from '../detail/meeting-detail-store'
import { useLiveMeetingStore } from '../live-meeting-store'
import { chosenTarget, showTranslation, speakLanguage, translateInto } from './live-languages'

/** Opens a tab of the live meeting, and switches the translation of its lines on or off to suit the tab. */
export function openLiveTab(tab: MeetingTab): void {
  meetingDetailActions.openTab(tab)
  if (tab === 'transcript') showTranslation(false)
  if (tab !== 'translation') return
  skipSameLanguage(chosenTarget(useLiveMeetingStore.getState()))
  showTranslation(true)
}

/** Opens the tab that suits the lines when their translation is switched on or off in the floating window. */
export function useTabOfLiveMode(isLive: boolean): void {
  const mode = useLiveMeetingStore(state => state.liveTranscriptMode)
  // A meeting that is shown anew begins with its transcript, whatever its lines are.
  const shownKey = useMeetingDetailStore(state => state.shownKey)
  const follow = useEffectEvent(() => {
    const { tab } = useMeetingDetailStore.getState()
    const wanted = mode === 'translation' ? 'translation' : 'transcript'
    if (tab !== wanted && (tab === 'transcript' || tab === 'translation'))
      meetingDetailActions.openTab(wanted)
  })
  useEffect(() => {
    if (isLive) follow()
  }, [isLive, mode, shownKey])
}

/** Changes a live meeting's language without a question first, since there is no result yet to be replaced. */
export function pickLiveLanguage(tab: MeetingTab, code: string): void {
  if (tab === 'transcript') return speakLanguage(code)
  skipSameLanguage(code)
  translateInto(code)
}

/** A translation into the spoken language begins only with a button. It's there as long as there are no lines. */
function skipSameLanguage(target: string): void {
  const { liveTranslationLines, liveTranslationSourceLang, setSkipSameLangTranslationSubscribeOnce } =
    useLiveMeetingStore.getState()
  const isSame = target !== '' && target === liveTranslationSourceLang
  setSkipSameLangTranslationSubscribeOnce(isSame && liveTranslationLines.length === 0)
}
