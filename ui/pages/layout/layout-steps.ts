import type { FunctionComponent } from 'react'
import { BoundDevicesStep } from '../../device/BoundDevicesStep'
import { MeetingDataStep } from '../../meetings/MeetingDataStep'
import '../../workspace/forget-workspace'
import '../account/forget-credential'
import { UpdateStep } from '../settings/UpdateStep'
import { ProfileStep } from './ProfileStep'

/** What starts with the frame, in this order. Each draws nothing and lives as long as the frame. */
export const LAYOUT_STEPS: readonly FunctionComponent[] = [
  ProfileStep,
  BoundDevicesStep,
  MeetingDataStep,
  UpdateStep,
]
