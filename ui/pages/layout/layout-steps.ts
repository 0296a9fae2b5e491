import type { FunctionComponent } from 'react'
import { BoundDevicesStep } from '../../device/BoundDevicesStep'
import { MeetingDataStep } from '../../meetings/MeetingDataStep'
import { RecordMarkStep } from '../../meetings/page/column/RecordMarkStep'
import '../account/forget-credential'
import { UpdateStep } from '../settings/UpdateStep'
import { ProfileStep } from './ProfileStep'

/** Components that start work with the main layout, in this order. They draw nothing and live as long as it. */
export const LAYOUT_STEPS: readonly FunctionComponent[] = [
  ProfileStep,
  BoundDevicesStep,
  MeetingDataStep,
  RecordMarkStep,
  UpdateStep,
]
