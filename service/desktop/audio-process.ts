import { app } from 'electron'
import { setTimeout as pause } from 'node:timers/promises'

const PATIENCE_MS = 2000
const LOOK_EVERY_MS = 50

/** On Windows the browser engine has no process of its own for sound. */
const findAudioProcess = () =>
  app.getAppMetrics().find(({ serviceName }) => serviceName === 'audio.mojom.AudioService')?.pid

/** Ends the browser engine's process for sound, and settles when it is gone. The engine starts another one when needed. */
export async function endAudioProcess(): Promise<void> {
  const pid = findAudioProcess()
  if (pid === undefined) return
  process.kill(pid, 'SIGKILL')
  for (let waited = 0; waited < PATIENCE_MS && findAudioProcess() === pid; waited += LOOK_EVERY_MS) {
    await pause(LOOK_EVERY_MS)
  }
}
