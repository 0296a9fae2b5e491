/*
 * Gathers the sample meetings into one read-only array, so that whoever needs them gets them from
 * one place and in a fixed order.
 */
import { coldStore } from './cold-store'
import { customerCall } from './customer-call'
import { quarterlyGoals } from './quarterly-goals'
import { rotterdamPilot } from './rotterdam-pilot'
import { safetyWalk } from './safety-walk'
import type { SampleMeeting } from './sample-meeting'
import { stockCheck } from './stock-check'

export const sampleMeetings: readonly SampleMeeting[] = [
  quarterlyGoals,
  customerCall,
  rotterdamPilot,
  coldStore,
  safetyWalk,
  stockCheck,
]
