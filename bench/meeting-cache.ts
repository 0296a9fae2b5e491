/*
 * Fills the meeting store with 300 meetings of 100 lines and times a change of one meeting's
 * status, beside the same change followed by writing the whole state as JSON. The store is
 * imported inside the function, when page-modules has already put the browser's globals in place.
 */
import './page-modules'
import type { MeetingListItem } from '../ui/meetings/meeting-records'
import { report } from './report'

const MEETINGS = 300
const LINES_PER_MEETING = 100
const ACTIONS = 50

/** How long one change takes the page while 300 meetings with their transcripts are cached. */
export default async function meetingCache(): Promise<void> {
  const { useMeetingDataStore } = await import('../ui/meetings/meeting-data-store')
  const { toMeetingListItem } = await import('../ui/meetings/meeting-records')
  const transcript = Array.from({ length: LINES_PER_MEETING }, (_, line) => ({
    id: String(line),
    speaker: '1',
    text: 'We move the opening to the first week of May and tell the sales team today.',
    time: '00:01',
  }))
  // All meetings share one transcript array, which saves memory here. As JSON it is still written
  // out 300 times, 30,000 lines in all.
  const meetings = Array.from({ length: MEETINGS }, (_, index) => ({
    ...(toMeetingListItem({ id: `meeting-${index}` }) as MeetingListItem),
    transcript,
  }))
  useMeetingDataStore.setState({ meetings, selectedId: 'meeting-0' })
  const store = useMeetingDataStore.getState()

  // The status alternates, COMPLETED on even turns and PROCESSING on odd ones, so that a turn
  // doesn't repeat the value set by the one before.
  const change = (turn: number) =>
    store.patchMeetingTranscriptStatusLocally('meeting-150', turn % 2 ? 'PROCESSING' : 'COMPLETED')
  const measured = slowest(change)
  const written = slowest(turn => {
    change(turn)
    localStorage.setItem('baseline', JSON.stringify(useMeetingDataStore.getState()))
  })
  report('A change with 300 cached meetings', measured, ['writing the cache at each change', written], 10)
}

/**
 * Answers the slowest of 50 turns, since a single long pause is what a user notices. Work that
 * `act` puts off until later isn't counted.
 */
function slowest(act: (turn: number) => void): number {
  const times = Array.from({ length: ACTIONS }, (_, turn) => {
    const start = performance.now()
    act(turn)
    return performance.now() - start
  })
  return Math.max(...times)
}
