import { getAllSettings, getSetting } from '../core/settings'
import { argumentsOf, isFilled, registerOperations, type Doors } from './operations'

export function registerSettingsHandlers({ settingsChanges, actions }: Doors): void {
  const change = async (values: unknown) => {
    await settingsChanges.change(values)
    return { success: true } as const
  }
  registerOperations(actions, {
    'settings:getAll': { run: getAllSettings },
    'settings:get': {
      run: getSetting,
      readArguments(payload) {
        const [key] = argumentsOf(payload, 'key')
        return isFilled(key) ? [key] : undefined
      },
    },
    'settings:set': {
      run: (key, value) => change({ [key]: value }),
      readArguments(payload) {
        const [key, value] = argumentsOf(payload, 'key', 'value')
        return isFilled(key) ? [key, value] : undefined
      },
    },
    'settings:setMany': {
      run: change,
      readArguments: payload => [(payload ?? {}) as Record<string, unknown>],
    },
    'settings:reset': { run: async () => ({ success: true, settings: await settingsChanges.reset() }) },
  })
}
