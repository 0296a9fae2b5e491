import { useEffect, useState } from 'react'
import type { LiveMeeting } from '../live-meeting-store'
import type { RecordingLink } from './recording-link'
import { LiveRecording } from './live-recording'

/** Records while it is mounted. What it is told at first counts: it is mounted anew for each session. */
export function MeetingRecorder(props: { meeting: LiveMeeting; link: RecordingLink }) {
  const [{ meeting, link }] = useState(props)
  useEffect(() => {
    const recording = new LiveRecording(meeting, link)
    return () => recording.dispose()
  }, [meeting, link])
  return null
}
