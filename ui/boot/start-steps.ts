import type { FunctionComponent } from 'react'
import '../base/cloud/own-records'
import { UsbPresenceStep } from '../device/UsbPresenceStep'
import { NavigationStep } from './steps/NavigationStep'
import { PoliciesStep } from './steps/PoliciesStep'
import { PrefetchStep } from './steps/PrefetchStep'
import { SettingsStep } from './steps/SettingsStep'
import { StoresStep } from './steps/StoresStep'
import { TimingsStep } from './steps/TimingsStep'
import { UpdateCheckStep } from './steps/UpdateCheckStep'

/** Components that start work with the page, in this order. They draw nothing and live as long as the window. */
export const START_STEPS: readonly FunctionComponent[] = [
  PrefetchStep,
  TimingsStep,
  SettingsStep,
  StoresStep,
  PoliciesStep,
  NavigationStep,
  UpdateCheckStep,
  UsbPresenceStep,
]
