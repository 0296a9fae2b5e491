import { useEffect } from 'react'
import { create } from 'zustand'
import { hasLiveMeeting, useLiveMeetingStore } from '../../live-meeting-store'

/** Whether the record button is highlighted: from a click until the next meeting has ended. */
export const useRecordMark = create(() => false)
const removeMark = () => useRecordMark.setState(false)

/** Removes the mark at the end of a meeting, and when the main layout goes. */
export function RecordMarkStep() {
  const isRecording = useLiveMeetingStore(hasLiveMeeting)
  useEffect(() => (isRecording ? removeMark : undefined), [isRecording])
  useEffect(() => removeMark, [])
  return null
}
