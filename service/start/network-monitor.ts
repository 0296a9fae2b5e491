import type { BrowserWindow } from 'electron'
import { CLOUD_URL } from '#contract/build-settings'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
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
    const online = await hasInternet()
    if (online === lastNetworkOnline) return
    lastNetworkOnline = online
    push(getMainWindow(), 'network-status', online)
  } finally {
    checking = false
  }
}

/** Many networks let nothing out but through their proxy, so the cloud is asked first, by the way that we take to it. */
async function hasInternet(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(CHECK_TIMEOUT_MS)
    const reply = await proxyAwareFetch(CLOUD_URL, { method: 'HEAD', redirect: 'manual', signal })
    await reply.body?.cancel()
    return true
  } catch {
    // Loaded only now: it is large, and most users never need it.
    const { default: isOnline } = await import('#internet-check')
    return await isOnline({ timeout: CHECK_TIMEOUT_MS }).catch(() => false)
  }
}
