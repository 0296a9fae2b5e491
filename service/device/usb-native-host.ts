import type { BrowserWindow } from 'electron'
import { handle } from '../ipc/request-channel'

/** Answers the pages' questions to the meeting kit. Its library isn't connected yet. */
export function registerUsbNativeIpc(): void {
  handle('usbxu:native', () => ({ ok: false as const, ms: 0, error: "The meeting kit can't be reached" }))
}

/** Ends the worker that holds the kit's library. None is ever started yet. */
export function shutdownUsbNativeHost(): void {}

/** Logs what the worker was doing when the window stops responding. There is no worker yet. */
export function attachUsbNativeUnresponsiveMonitor(_window: BrowserWindow): void {}
