import { getAllSettings, getSetting } from '../core/settings'
import { argumentsOf, registerOperations, type Doors } from './operations'

const isKey = (key: unknown): key is string => typeof key === 'string' && key !== ''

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
        return isKey(key) ? [key] : undefined
      },
    },
    'settings:set': {
      run: (key, value) => change({ [key]: value }),
      readArguments(payload) {
        const [key, value] = argumentsOf(payload, 'key', 'value')
        return isKey(key) ? [key, value] : undefined
      },
    },
    'settings:setMany': {
      run: change,
      readArguments: payload => [(payload ?? {}) as Record<string, unknown>],
    },
    'settings:reset': { run: async () => ({ success: true, settings: await settingsChanges.reset() }) },
  })
}
