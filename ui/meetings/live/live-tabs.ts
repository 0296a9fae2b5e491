import { useEffect, useEffectEvent } from 'react'
import type { MeetingTab } from '../detail/detail-state'
import { meetingDetailActions, useMeetingDetailStore } from '../detail/meeting-detail-store'
import { useLiveMeetingStore } from '../live-meeting-store'
import { showTranslation, speakLanguage, translateInto } from './live-languages'

/** Opens a tab of the live meeting, and switches the translation of its lines on or off to suit the tab. */
export function openLiveTab(tab: MeetingTab): void {
  meetingDetailActions.openTab(tab)
  if (tab === 'transcript' || tab === 'translation') showTranslation(tab === 'translation')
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
  useLiveMeetingStore.getState().setSkipSameLangTranslationSubscribeOnce(true)
  if (tab === 'transcript') speakLanguage(code)
  else translateInto(code)
}
