import type { BrowserWindow } from 'electron'

/** Tells the window when USB devices come and go. Nothing watches the bus yet. */
export function attachUsbHotplugWatcher(_window: BrowserWindow): void {}
