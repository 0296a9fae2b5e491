import { powerMonitor, type BrowserWindow } from 'electron'
import { BlockList } from 'node:net'
import { networkInterfaces } from 'node:os'
import { CLOUD_URL } from '#contract/build-settings'
import { proxyAwareFetch } from '../core/proxy-aware-fetch'
import { push } from '../core/request-channel'
import { getMainWindow, isInUse } from './main-window'

const CHECK_INTERVAL_MS = 2000
const CHECK_TIMEOUT_MS = 2000
/** Between two questions of an application that nobody looks at. */
const IDLE_INTERVAL_MS = 30_000

let timer: NodeJS.Timeout | undefined
let checking = false
let lastNetworkOnline: boolean | undefined
let addresses: readonly string[] = []
let lastCheck = 0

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
  timer = setInterval(checkWhenDue, CHECK_INTERVAL_MS)
}

export function stopNetworkMonitor(): void {
  clearInterval(timer)
  powerMonitor.off('resume', tellChange)
}

/** Sends the last status again, to a page that has just loaded. */
export function repeatNetworkStatus(window: BrowserWindow): void {
  if (lastNetworkOnline !== undefined) push(window, 'network-status', lastNetworkOnline)
}

/** A hidden, idle application seldom asks, as long as the internet is there and the computer stays in its network. */
function checkWhenDue(): void {
  const isIdle = !isInUse() && lastNetworkOnline !== false && performance.now() - lastCheck < IDLE_INTERVAL_MS
  if (noticeNewAddresses() || !isIdle) void checkAndNotify()
}

export async function checkAndNotify(): Promise<void> {
  if (checking) return
  checking = true
  lastCheck = performance.now()
  try {
    const online = await hasInternet()
    if (online === lastNetworkOnline) return
    lastNetworkOnline = online
    push(getMainWindow(), 'network-status', online)
  } finally {
    checking = false
  }
}

const tellChange = () => push(getMainWindow(), 'network-changed')

/**
 * Whether the computer's own addresses have changed. After the loss of one, connections are dead although the internet
 * may always have been there.
 */
function noticeNewAddresses(): boolean {
  const before = addresses
  addresses = ownAddresses()
  const hasLost = !before.every(address => addresses.includes(address))
  if (hasLost) tellChange()
  return hasLost || before.length !== addresses.length
}

/** Addresses that lead only to the next device. macOS has some for as long as it shares a file by AirDrop. */
const linkLocal = new BlockList()
linkLocal.addSubnet('fe80::', 10, 'ipv6')
linkLocal.addSubnet('169.254.0.0', 16)

export const ownAddresses = (interfaces = networkInterfaces()): string[] =>
  Object.values(interfaces)
    .flatMap((ways = []) => ways)
    .filter(({ address, family }) => !linkLocal.check(address, family === 'IPv6' ? 'ipv6' : 'ipv4'))
    .map(({ address }) => address)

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
