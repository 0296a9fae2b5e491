import { WORKSPACE_ENVIRONMENT } from '#contract/build-settings'
import type { WorkspaceRequestContext } from '#contract/meeting-workspace'
import { serialNumberOf, useDeviceStore } from '../base/cloud/device-store'
import { apiRequest } from '../base/host/api-request'
import { getTranslator } from '../base/i18n/i18n'
import { useSettingsStore } from '../base/stores/settings-store'

/** The kit whose conversation is shown: the selected one, else the first that is bound; "" without any. */
export function resolveWorkspaceDeviceSn(state = useDeviceStore.getState()): string {
  const selected = state.devices.find(device => device.id === state.selectedDeviceId)
  return (
    (selected?.deviceSn || selected?.id)?.trim() ||
    state.boundList.map(serialNumberOf).find(serialNumber => serialNumber) ||
    ''
  )
}

/** There is no kit whose conversation could be shown. The error's message is meant for the user. */
export class NoDeviceError extends Error {
  override readonly name = 'NoDeviceError'

  constructor() {
    super(getTranslator()('meetingWorkspace.notices.noDevice'))
  }
}

export async function buildWorkspaceContext(): Promise<WorkspaceRequestContext> {
  const deviceSn = resolveWorkspaceDeviceSn()
  if (!deviceSn) throw new NoDeviceError()
  const appVersion = await apiRequest('update:version').catch(() => 'unknown')
  return {
    environment: WORKSPACE_ENVIRONMENT.trim().toLowerCase() === 'dev' ? 'dev' : 'prod',
    deviceSn,
    client: {
      platform: window.bridge.platform,
      appVersion,
      locale: useSettingsStore.getState().language,
    },
  }
}
