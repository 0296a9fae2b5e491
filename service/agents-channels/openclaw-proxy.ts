import type { AppSettings } from '#contract/app-settings'

/** Copies the proxy into the runtime's messaging channels. None can be configured yet. */
export async function syncProxyConfigToOpenClaw(
  _settings: AppSettings,
  _options?: { preserveExistingWhenDisabled?: boolean },
): Promise<void> {}
