import { session, type BrowserWindow } from 'electron'
import {
  REENUMERATION_COOLDOWN_MS,
  type UsbNativeReply,
  type UsbNativeRequest,
  type UsbProbeResult,
} from '#contract/usb'
import { logger } from '../core/logger'
import { handle } from '../core/request-channel'
import { exitAtOnce } from './exit-at-once'
import { createUsbWorkerThread, type UsbWorkerThread } from './usb-worker-thread'

/** Asks the meeting kit for its state through `thread`, and remembers the last answer. */
export function createUsbNativeHost(thread: Pick<UsbWorkerThread, 'post' | 'waiting'>) {
  let lastProbe: UsbProbeResult = { exist: false, sn: '', nativePath: null }
  /** Until this time (of `performance.now()`, which can't be set back) the kit is registering with the system again. */
  let reenumUntil = 0
  let probeInFlight: Promise<UsbNativeReply> | undefined

  const reenumRemainingMs = () => Math.max(0, reenumUntil - performance.now())

  async function ask(op: UsbNativeRequest['op']): Promise<UsbNativeReply> {
    const begun = Date.now()
    const reply = await thread.post(op)
    const ms = Date.now() - begun
    if (reply.ok) return { ok: true, ms, result: reply.result }
    const error = reply.error || `${op} failed`
    return { ok: false, ms, error, timedOut: error.includes('timeout') }
  }

  async function probe(): Promise<UsbNativeReply> {
    const reply = await ask('probe')
    if (!reply.ok) return reply
    const { exist, sn, nativePath } = reply.result as UsbProbeResult
    lastProbe = { exist, sn, nativePath: nativePath ?? lastProbe.nativePath }
    return { ...reply, result: lastProbe }
  }

  return {
    /** Answers a page's request, and never rejects. A request that is neither "ping" nor "readTriple" is a probe. */
    async invoke({ op, force }: Partial<UsbNativeRequest> = {}): Promise<UsbNativeReply> {
      const coolingDown = reenumRemainingMs() > 0
      if (op === 'ping') return ask('ping')
      if (op === 'readTriple')
        return coolingDown ? { ok: false, ms: 0, error: 'reenumeration-cooldown' } : ask('readTriple')

      if (force !== true) {
        if (coolingDown) return { ok: true, ms: 0, cached: true, result: lastProbe }
        if (probeInFlight) return probeInFlight
      }
      const running = (probeInFlight = probe())
      return running.finally(() => (probeInFlight = undefined))
    },

    startCooldown(ms: number): void {
      reenumUntil = Math.max(reenumUntil, performance.now() + ms)
      logger.info('[usb-native] 进入重枚举冷却', { until: Date.now() + ms, ms })
    },

    forgetKit(): void {
      lastProbe = { exist: false, sn: '', nativePath: lastProbe.nativePath }
      logger.info('[usb-native] 已清空探测缓存为离线')
    },

    describe: () => ({ pending: thread.waiting(), reenumRemainingMs: reenumRemainingMs(), lastProbe }),
  }
}

const thread = createUsbWorkerThread()
const host = createUsbNativeHost(thread)

export const markUsbReenumerationCooldown = (): void => host.startCooldown(REENUMERATION_COOLDOWN_MS)
export const clearUsbProbeCacheOffline = (): void => host.forgetKit()

export function registerUsbNativeIpc(): void {
  handle('usbxu:native', request => host.invoke(request ?? undefined))
}

/** Lets go of the kit as the application quits. */
export function shutdownUsbNativeHost(): void {
  thread.destroy('shutdown')
  // `exitAtOnce` is needed while a thread is in native code: a normal exit would wait for the call, or stop the thread
  // while it loads a library, which aborts the process. Storage is flushed here, since `exitAtOnce` skips that.
  session.defaultSession.flushStorageData()
  process.on('exit', code => {
    if (thread.isBlocked()) exitAtOnce(code)
  })
}

let monitored: BrowserWindow | undefined

/** Logs the requests to the kit that are under way when the window stops responding. */
export function attachUsbNativeUnresponsiveMonitor(window: BrowserWindow): void {
  if (monitored && !monitored.isDestroyed()) return
  monitored = window
  window.on('unresponsive', () => logger.warn('[usb-native] 主窗口无响应', host.describe()))
  window.on('responsive', () => logger.info('[usb-native] 主窗口已恢复响应'))
}
