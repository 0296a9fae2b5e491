import { globalShortcut } from 'electron'
import { afterEach, expect, test, vi } from 'vitest'
import { registerDevToolsShortcuts } from './dev-tools'

const { argv } = process
afterEach(() => void (process.argv = argv))

test.each([
  { args: [], takesKeys: false },
  { args: ['--devtools'], takesKeys: true },
  { args: ['--debug'], takesKeys: true },
])('with the arguments $args Electron takes keys from other programs: $takesKeys', ({ args, takesKeys }) => {
  Object.defineProperty(process, 'versions', { value: { ...process.versions, electron: '45' } })
  process.argv = ['electron', '--no-sandbox', '.', ...args]
  const register = vi.spyOn(globalShortcut, 'register').mockClear()
  registerDevToolsShortcuts()
  expect(register.mock.calls.length > 0).toBe(takesKeys)
})
