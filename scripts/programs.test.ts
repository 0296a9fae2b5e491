import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { expect, test, vi } from 'vitest'
import { letQuit } from './programs'

test('an application that hangs instead of quitting is ended', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const application = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], {
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  })
  letQuit(application)
  vi.runAllTimers()
  expect(await once(application, 'exit')).toEqual([null, 'SIGKILL'])
})
