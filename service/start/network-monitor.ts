import type { BrowserWindow } from 'electron'
import isOnline from '#internet-check'
import { push } from '../core/request-channel'
import { getMainWindow } from './main-window'

const CHECK_INTERVAL_MS = 2000
const CHECK_TIMEOUT_MS = 2000

let timer: NodeJS.Timeout | undefined
let checking = false
let lastNetworkOnline: boolean | undefined

/** Tells the main window whether there is internet: the first answer, then every change. */
export function startNetworkMonitor(): void {
  stopNetworkMonitor()
  lastNetworkOnline = undefined
  void checkAndNotify()
  timer = setInterval(() => void checkAndNotify(), CHECK_INTERVAL_MS)
}

export function stopNetworkMonitor(): void {
  clearInterval(timer)
}

/** For a page that has just loaded and missed what was said before. */
export function repeatNetworkStatus(window: BrowserWindow): void {
  if (lastNetworkOnline !== undefined) push(window, 'network-status', lastNetworkOnline)
}

async function checkAndNotify(): Promise<void> {
  if (checking) return
  checking = true
  try {
    const online = await isOnline({ timeout: CHECK_TIMEOUT_MS }).catch(() => false)
    if (online === lastNetworkOnline) return
    lastNetworkOnline = online
    push(getMainWindow(), 'network-status', online)
  } finally {
    checking = false
  }
}
