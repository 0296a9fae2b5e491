/*
 * Hands a sign-in to one of two managers, by whether the provider has an entry in
 * BROWSER_SIGN_INS.
 */
import type { SignInOptions } from '#contract/providers'
import { BROWSER_SIGN_INS } from './browser-sign-ins'
import type { OAuthManager } from './oauth-manager'

interface Managers {
  browserOAuthManager: OAuthManager
  deviceOAuthManager: OAuthManager
}

/** Events tell how the sign-in ends. */
export async function startSignIn(
  { browserOAuthManager, deviceOAuthManager }: Managers,
  provider: string,
  options?: SignInOptions,
  region?: string,
): Promise<void> {
  // `hasOwn` keeps inherited names such as 'toString' from counting as entries. A provider without
  // an entry goes to the device manager.
  const manager = Object.hasOwn(BROWSER_SIGN_INS, provider) ? browserOAuthManager : deviceOAuthManager
  await manager.startFlow(provider, options, region)
}

/**
 * No provider is named here, so both managers are told to stop.
 */
export function stopSignIns({ browserOAuthManager, deviceOAuthManager }: Managers): void {
  deviceOAuthManager.stopFlow()
  browserOAuthManager.stopFlow()
}
