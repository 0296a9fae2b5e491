import { coldStore } from './cold-store'
import { rotterdamPilot } from './rotterdam-pilot'
import type { SampleMeeting } from './sample-meeting'
import { stockCheck } from './stock-check'

export const sampleMeetings: readonly SampleMeeting[] = [rotterdamPilot, coldStore, stockCheck]
