import type { GlobalShortcut } from 'electron'

/** Keys pressed outside the application's windows never reach this shell, so no shortcut can be registered. */
export const globalShortcut: Pick<GlobalShortcut, 'register'> = {
  register: () => false,
}
