import type { GatewayManager } from '../gateway/manager'
import { changeSettings, resetAllSettings } from '../desktop/settings-changes'
import { getAllSettings, getSetting } from '../core/settings'
import { handle } from '../core/request-channel'
import { argumentsOf, type Actions } from './unified-actions'

export function registerSettingsHandlers(gatewayManager: GatewayManager): void {
  const settings = operations(gatewayManager)
  handle('settings:get', getSetting)
  handle('settings:getAll', getAllSettings)
  handle('settings:set', (key, value) => settings.change({ [key]: value }))
  handle('settings:setMany', settings.change)
  handle('settings:reset', settings.reset)
}

export function settingsActions(gatewayManager: GatewayManager): Actions {
  const settings = operations(gatewayManager)
  const keyOf = (key: unknown, action: string) => {
    if (typeof key === 'string' && key !== '') return key
    throw new Error(`Invalid settings.${action} payload`)
  }
  return {
    getAll: getAllSettings,
    get: payload => getSetting(keyOf(argumentsOf(payload, 'key')[0], 'get')),
    set(payload) {
      const [key, value] = argumentsOf(payload, 'key', 'value')
      return settings.change({ [keyOf(key, 'set')]: value })
    },
    setMany: payload => settings.change(payload ?? {}),
    reset: settings.reset,
  }
}

const operations = (gatewayManager: GatewayManager) => ({
  change: async (values: unknown) => {
    await changeSettings(values, gatewayManager)
    return { success: true } as const
  },
  reset: async () => ({ success: true, settings: await resetAllSettings(gatewayManager) }) as const,
})
