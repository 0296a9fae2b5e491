import { authenticate, isBiometricAvailable, releaseOnceAfter } from '../account/biometric-prompt'
import { clearCredential, getCredential, hasCredential, saveCredential } from '../account/saved-credential'
import { handle } from '../core/request-channel'

export function registerBiometricHandlers(): void {
  const guarded = releaseOnceAfter(authenticate, getCredential)
  handle('biometric:isAvailable', isBiometricAvailable)
  handle('biometric:authenticate', guarded.authenticate)
  handle('biometric:saveCredential', saveCredential)
  handle('biometric:getCredential', guarded.getCredential)
  handle('biometric:clearCredential', async email => {
    await clearCredential(email)
    return true
  })
  handle('biometric:isEnabled', hasCredential)
}
