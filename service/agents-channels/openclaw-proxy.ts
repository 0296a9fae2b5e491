import type { AppSettings } from '#contract/app-settings'
import { reasonText } from '#contract/reasons'
import { findObject } from '../core/json-object'
import { logger } from '../core/logger'
import { resolveProxySettings, withoutLogin } from '../core/proxy'
import {
  editConfigForLaunch,
  editOpenClawConfig,
  getOpenClawConfigPath,
  type OpenClawConfig,
} from '../runtime-files/openclaw-config'
import { DEFAULT_ACCOUNT_ID } from './channel-accounts'

/**
 * Has Telegram's channel connect through the application's proxy. `isSaved` tells that the user has just saved the
 * settings, and is to hear of a configuration that can't be changed.
 */
export async function syncProxyConfigToOpenClaw(
  settings: AppSettings,
  { isSaved = false } = {},
): Promise<void> {
  const change = (config: OpenClawConfig) => putTelegramProxy(config, settings, { isSaved })
  if (!isSaved) return editConfigForLaunch(change)
  try {
    await editOpenClawConfig(change)
  } catch (cause) {
    const path = getOpenClawConfigPath()
    throw new Error(reasonText("Telegram's proxy stays as it was, since {path} can't be changed", { path }), {
      cause,
    })
  }
}

/**
 * Writes the application's proxy into Telegram's section, if there is one. While the application uses none, a proxy
 * there may be the user's own: it stays, unless the user has just switched the application's off (`isSaved`).
 */
export function putTelegramProxy(
  config: OpenClawConfig,
  settings: AppSettings,
  { isSaved = false } = {},
): void {
  const telegram = findObject(config, 'channels', 'telegram')
  if (!telegram) return
  const { allProxy, httpsProxy, httpProxy } = resolveProxySettings(settings)
  const wanted = settings.proxyEnabled ? allProxy || httpsProxy || httpProxy : ''
  const current = typeof telegram.proxy === 'string' ? telegram.proxy : ''
  // An earlier version copied the proxy into this account, where the runtime would prefer it to a later one. Any other
  // proxy there may be the user's own.
  const account = findObject(telegram, 'accounts', DEFAULT_ACCOUNT_ID)
  if (wanted && account?.proxy === wanted) delete account.proxy
  if (current === wanted) return
  if (!settings.proxyEnabled && !isSaved) {
    logger.info('Skipped Telegram proxy sync because Pendrix proxy is disabled and preserve mode is enabled')
    return
  }
  if (wanted) {
    telegram.proxy = wanted
  } else {
    delete telegram.proxy
    // The next launch would copy it back into the section.
    delete account?.proxy
  }
  logger.info(`Synced Telegram proxy to OpenClaw config (${wanted ? withoutLogin(wanted) : 'disabled'})`)
}
