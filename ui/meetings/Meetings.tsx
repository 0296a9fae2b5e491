import { useMeetingDetail, useMeetingJobs } from './detail/use-meeting-detail'
import { Landing } from './page/Landing'
import { MeetingView } from './page/MeetingView'

/** One meeting at a time: the one chosen in the list, else the one being recorded. */
export function Meetings() {
  useMeetingJobs()
  const detail = useMeetingDetail()
  return detail.meeting ? <MeetingView detail={detail} meeting={detail.meeting} /> : <Landing />
}
