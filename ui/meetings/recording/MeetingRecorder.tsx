import { useEffect, useState } from 'react'
import type { LiveMeeting } from '../live-meeting-store'
import type { RecordingLink } from './recording-link'
import { LiveRecording } from './live-recording'

/** Records as long as it is mounted. It keeps its first props: each session mounts a recorder of its own. */
export function MeetingRecorder(props: { meeting: LiveMeeting; link: RecordingLink }) {
  const [{ meeting, link }] = useState(props)
  useEffect(() => {
    const recording = new LiveRecording(meeting, link)
    return () => recording.dispose()
  }, [meeting, link])
  return null
}
