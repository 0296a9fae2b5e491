import { powerMonitor, type BrowserWindow } from 'electron'
import { networkInterfaces } from 'node:os'
import { CLOUD_URL } from '#contract/build-settings'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { push } from '../core/request-channel'
import { getMainWindow } from './main-window'

const CHECK_INTERVAL_MS = 2000
const CHECK_TIMEOUT_MS = 2000

let timer: NodeJS.Timeout | undefined
let checking = false
let lastNetworkOnline: boolean | undefined
let addresses: readonly string[] = []

/** Tells the main window whether there is internet: the first answer, then every change; and when the way there is another. */
export function startNetworkMonitor(): void {
  stopNetworkMonitor()
  lastNetworkOnline = undefined
  addresses = ownAddresses()
  powerMonitor.on('resume', tellChange)
  void checkAndNotify()
  timer = setInterval(() => void checkAndNotify(), CHECK_INTERVAL_MS)
}

export function stopNetworkMonitor(): void {
  clearInterval(timer)
  powerMonitor.off('resume', tellChange)
}

/** For a page that has just loaded and missed what was said before. */
export function repeatNetworkStatus(window: BrowserWindow): void {
  if (lastNetworkOnline !== undefined) push(window, 'network-status', lastNetworkOnline)
}

async function checkAndNotify(): Promise<void> {
  if (checking) return
  checking = true
  try {
    noticeLostAddress()
    const online = await hasInternet()
    if (online === lastNetworkOnline) return
    lastNetworkOnline = online
    push(getMainWindow(), 'network-status', online)
  } finally {
    checking = false
  }
}

const tellChange = () => push(getMainWindow(), 'network-changed')

/** Another cable or radio takes over without an outage, but not the connections. */
function noticeLostAddress(): void {
  const before = addresses
  addresses = ownAddresses()
  if (!before.every(address => addresses.includes(address))) tellChange()
}

const ownAddresses = () =>
  Object.values(networkInterfaces()).flatMap((ways = []) => ways.map(({ address }) => address))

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
