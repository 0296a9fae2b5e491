import type { BrowserWindow } from 'electron'

/** Lets a main window show the floating meeting window. There are no meetings yet. */
export function registerMeetingHudHandlers(_mainWindow: BrowserWindow): void {}
