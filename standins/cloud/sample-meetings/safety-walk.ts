import type { SampleMeeting } from './sample-meeting'

/** A meeting without a recording, because the microphone was off. */
export const safetyWalk: SampleMeeting = {
  name: 'Safety walk-through, hall 3',
  createdAt: '2025-03-31 08:30',
  language: 'en',
  ready: {},
  lines: [],
  points: [],
  notes: {},
}
