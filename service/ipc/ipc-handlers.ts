import type { BrowserWindow } from 'electron'
import type { GatewayManager } from '../gateway/manager'
import type { ClawHubService } from '../skills/clawhub'
import { registerAppHandlers } from './app'
import { registerBiometricHandlers } from '../account/saved-credential'
import { registerDialogHandlers } from './dialog'
import { registerFileHandlers } from './files'
import { registerHostApiProxyHandlers } from './host-api-relay'
import { registerLogHandlers } from './log'
import { registerPrivacyHandlers } from './privacy'
import { registerSettingsHandlers } from './settings'
import { registerShellHandlers } from './shell'
import { registerUnifiedRequestHandlers } from './unified-request'
import { registerWindowHandlers } from './window'

/** Every group of handlers, in this order. Called once, before a page's first request is let through. */
export function registerIpcHandlers(
  gatewayManager: GatewayManager,
  _clawHubService: ClawHubService,
  mainWindow: BrowserWindow,
): void {
  registerUnifiedRequestHandlers(gatewayManager)
  registerHostApiProxyHandlers()
  registerShellHandlers()
  registerDialogHandlers()
  registerAppHandlers()
  registerSettingsHandlers(gatewayManager)
  registerLogHandlers()
  registerWindowHandlers(mainWindow)
  registerFileHandlers()
  registerBiometricHandlers()
  registerPrivacyHandlers()
}
