import type { Services } from '../services'
import { registerAppHandlers } from './app'
import { registerBiometricHandlers } from './biometric'
import { registerChannelHandlers } from './channels'
import { registerCronHandlers } from './cron'
import { registerClawHubHandlers } from './clawhub'
import { registerDialogHandlers } from './dialog'
import { registerFileHandlers } from './files'
import { registerGatewayHandlers } from './gateway'
import { registerHostApiProxyHandlers } from './host-api-relay'
import { registerLogHandlers } from './log'
import { registerOpenClawHandlers } from './openclaw'
import type { Doors } from './operations'
import { registerPowerActions } from './power'
import { registerPrivacyHandlers } from './privacy'
import { registerProviderHandlers } from './providers'
import { registerSessionHandlers } from './sessions'
import { registerSettingsHandlers } from './settings'
import { registerShellHandlers } from './shell'
import { registerSkillConfigHandlers } from './skill-config'
import { registerUnifiedRequestHandlers } from './unified-request'
import { registerUpdateHandlers } from './update'
import { registerUsageHandlers } from './usage'
import { registerUvHandlers } from './uv'
import { registerWindowHandlers } from './window'

/** Each function registers the request channels of one subject, and its operations on `app:request`. */
const HANDLER_GROUPS: ((doors: Doors) => void)[] = [
  registerHostApiProxyHandlers,
  registerGatewayHandlers,
  registerOpenClawHandlers,
  registerChannelHandlers,
  registerClawHubHandlers,
  registerShellHandlers,
  registerDialogHandlers,
  registerAppHandlers,
  registerPowerActions,
  registerSettingsHandlers,
  registerProviderHandlers,
  registerCronHandlers,
  registerUvHandlers,
  registerLogHandlers,
  registerUsageHandlers,
  registerSkillConfigHandlers,
  registerWindowHandlers,
  registerFileHandlers,
  registerSessionHandlers,
  registerBiometricHandlers,
  registerPrivacyHandlers,
  registerUpdateHandlers,
]

/** Called once at the start. The pages' requests wait until it is done. */
export function registerIpcHandlers(services: Services): void {
  const doors: Doors = { ...services, actions: new Map() }
  registerUnifiedRequestHandlers(doors.actions)
  for (const register of HANDLER_GROUPS) register(doors)
}
