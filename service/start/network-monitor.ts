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

/**
 * Tells the main window whether there is internet, first now and then after every change. Also tells it when old
 * connections have died without an error: after sleep, or in another network.
 */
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

/** Sends the last status again, to a page that has just loaded. */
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

/** When the computer changes from one network to another, connections die although the internet was always there. */
function noticeLostAddress(): void {
  const before = addresses
  addresses = ownAddresses()
  if (!before.every(address => addresses.includes(address))) tellChange()
}

const ownAddresses = () =>
  Object.values(networkInterfaces()).flatMap((ways = []) => ways.map(({ address }) => address))

/** Asks the cloud first, through the user's proxy: in many networks nothing else can be reached. */
async function hasInternet(): Promise<boolean> {
  try {
    const signal = AbortSignal.timeout(CHECK_TIMEOUT_MS)
    const reply = await proxyAwareFetch(CLOUD_URL, { method: 'HEAD', redirect: 'manual', signal })
    await reply.body?.cancel()
    return true
  } catch {
    // This package is large, and most users never need it, so it is loaded only here.
    const { default: isOnline } = await import('#internet-check')
    return await isOnline({ timeout: CHECK_TIMEOUT_MS }).catch(() => false)
  }
}
