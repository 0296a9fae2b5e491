import type { SampleMeeting } from './sample-meeting'

/** The microphone was off: there is a meeting, and no recording. */
export const safetyWalk: SampleMeeting = {
  name: 'Safety walk-through, hall 3',
  createdAt: '2025-03-31 08:30',
  language: 'en',
  ready: {},
  lines: [],
  notes: {},
}
