import type { MeetingHudAction } from '#contract/meeting-hud'
import { isMeetingLanguage } from '../languages'
import { showTranslation, speakLanguage, translateInto } from '../live/live-languages'
import { useLiveMeetingStore } from '../live-meeting-store'

/** Does to the meeting in progress what its user has asked for in the floating window. */
export function carryOutHudAction(action: MeetingHudAction): void {
  const { recordingControls, setHudWindowVisible, setSkipSameLangTranslationSubscribeOnce } =
    useLiveMeetingStore.getState()
  // On the page a translation into the spoken language waits for a button, which the floating window doesn't have.
  if ('code' in action || action.name === 'enableTranslation') setSkipSameLangTranslationSubscribeOnce(false)
  switch (action.name) {
    case 'pause':
      return void recordingControls?.pause()
    case 'resume':
      return void recordingControls?.resume()
    case 'end':
      setHudWindowVisible(false)
      return void recordingControls?.end()
    case 'expand':
      return useLiveMeetingStore.setState({ hudWindowVisible: false, hudCompactMode: false })
    case 'audioLang':
      return speakLanguage(action.code)
    case 'translationSource':
      if (isMeetingLanguage(action.code)) speakLanguage(action.code)
      return undefined
    case 'translationTarget':
      return translateInto(action.code)
    case 'enableTranslation':
    case 'disableTranslation':
      return showTranslation(action.name === 'enableTranslation')
    case 'micInput':
      return void recordingControls?.setInputDevice(action.deviceId, {
        label: action.label,
        groupId: action.groupId,
      })
  }
}
