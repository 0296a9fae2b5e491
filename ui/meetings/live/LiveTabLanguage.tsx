import { isIntelTab, type MeetingTab } from '../detail/detail-state'
import { useLiveMeetingStore } from '../live-meeting-store'
import { TabLanguage } from '../TabLanguage'
import { chosenTarget } from './live-languages'
import { pickLiveLanguage } from './live-tabs'

/** The language picker of a live meeting's tab. A summary has no language before the meeting's end. */
export function LiveTabLanguage({ tab }: { tab: MeetingTab }) {
  const spoken = useLiveMeetingStore(state => state.liveTranscriptAudioLanId)
  const target = useLiveMeetingStore(chosenTarget)
  if (isIntelTab(tab)) return null
  return <TabLanguage tab={tab} value={tab === 'transcript' ? spoken : target} onPick={pickLiveLanguage} />
}
