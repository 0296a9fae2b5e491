import type { KitDevice, UsbHotplugEvent } from '#contract/usb'
import { useDeviceStore } from '../base/cloud/device-store'
import {
  countVideoInputs,
  isCameraStillPlugged,
  resetCameraBaseline,
  setCameraBaseline,
} from './camera-baseline'
import { resolveLiveUsbSnCommit, type UsbClearPolicy } from './live-usb-sn'
import { scheduleUsbPresenceProbes, type ProbeSeries } from './probe-series'
import { USB_RETRY_DELAY_MS, type UsbPresenceProbe } from './usb-probe'

const USB_NATIVE_RETRY_MAX = 5

type UsbPresenceController = ReturnType<typeof createUsbPresenceController>
let controller: UsbPresenceController | undefined

/** Switches the watch for the kit on or off. While on, it keeps the store's `liveUsbSn` up to date. */
export function setUsbPresenceEnabled(on: boolean): void {
  if (on) {
    controller ??= createUsbPresenceController()
    controller.request({ earlyPolicy: 'confirm' })
    return
  }
  controller?.dispose()
  controller = undefined
  useDeviceStore.getState().setLiveUsbSn(null)
  resetCameraBaseline()
}

/** Looks for the kit anew; does nothing while the controller is off. */
export function requestUsbPresenceProbe(series?: ProbeSeries): void {
  controller?.request(series)
}

/** Until this signal is aborted, a recording meeting itself handles a kit that registers with the system anew. */
let otherWatch: AbortSignal | undefined
export function leaveChangedKitTo(watch: AbortSignal): void {
  otherWatch = watch
}

let waitingDialogs = 0
/** A dialog waits for a kit: one that gives no answer is asked until it does. Answers the function that ends this. */
export function awaitKit(): () => void {
  waitingDialogs++
  requestUsbPresenceProbe()
  return () => {
    waitingDialogs--
  }
}

/** Probes through the service process, so that a kit that doesn't answer never blocks the page. */
function createUsbPresenceController() {
  const kit = window.usbxu as KitDevice | undefined
  const life = new AbortController()
  const isOver = () => life.signal.aborted
  let cancelSeries = () => {}
  let running: Promise<void> | undefined
  let retryTimer: ReturnType<typeof setTimeout> | undefined
  let retries = 0

  function request(series?: ProbeSeries): void {
    cancelSeries()
    cancelSeries = scheduleUsbPresenceProbes((policy, force) => void probe(policy, force), series)
  }

  /** Runs one probe at a time. With `force` a probe waits for its turn; without, the running one serves it, too. */
  async function probe(policy: UsbClearPolicy, force: boolean): Promise<void> {
    while (running) {
      await running
      if (!force) return
    }
    if (isOver()) return
    running = look(policy, force).finally(() => (running = undefined))
    await running
  }

  async function look(policy: UsbClearPolicy, force: boolean): Promise<void> {
    const found = await askService(kit, force)
    if (isOver()) return
    if (!found.ready) return retryLater(policy, force)
    retries = 0
    clearTimeout(retryTimer)

    const previousLiveUsbSn = useDeviceStore.getState().liveUsbSn
    if (found.sn.trim()) {
      const cameras = await countVideoInputs()
      if (isOver()) return
      setCameraBaseline(cameras)
    }
    let clearPolicy = policy
    if (!found.sn.trim() && policy === 'confirm' && !force) {
      const stays = await isCameraStillPlugged()
      if (isOver()) return
      if (stays) {
        console.info('[usb-presence] 探测读空但摄像头节点仍在，保持在线 SN（非 force）')
        clearPolicy = 'sticky'
      }
    }

    const commit = resolveLiveUsbSnCommit({ probe: found, currentLiveUsbSn: previousLiveUsbSn, clearPolicy })
    console.info('[usb-presence] probe resolved', {
      exist: found.exist,
      sn: found.sn || '(none)',
      previousLiveUsbSn: previousLiveUsbSn ?? '(unprobed)',
      clearPolicy,
      force,
      nextLiveUsbSn: commit.committed ? commit.sn || '(none)' : '(unchanged)',
      ...commit,
    })
    if (commit.committed) useDeviceStore.getState().setLiveUsbSn(commit.sn)
  }

  /** Probes again later: the service process may still be starting, or the kit. */
  function retryLater(policy: UsbClearPolicy, force: boolean): void {
    if (retries >= USB_NATIVE_RETRY_MAX && waitingDialogs === 0) return
    retries++
    clearTimeout(retryTimer)
    retryTimer = setTimeout(() => void probe(policy, force), USB_RETRY_DELAY_MS)
  }

  async function hearHotplug(event: UsbHotplugEvent): Promise<void> {
    console.info('[usb-presence] onHotplug', event)
    if (event.kind !== 'detach') {
      if (event.kind === 'changed' && otherWatch?.aborted === false) return
      return request({ immediate: false })
    }
    const stays = await isCameraStillPlugged()
    if (isOver()) return
    if (stays) {
      console.info('[usb-presence] 摄像头节点仍在，暂不清空；late confirm 以 XU 为准')
      return request({ immediate: false })
    }
    const { liveUsbSn, setLiveUsbSn } = useDeviceStore.getState()
    if (liveUsbSn) setLiveUsbSn('')
    request({ earlyPolicy: 'confirm' })
  }

  function listen(): void {
    const { signal } = life
    navigator.mediaDevices.addEventListener(
      'devicechange',
      () => {
        console.info('[usb-presence] media devices changed')
        request({ immediate: false })
      },
      { signal },
    )

    // The kit may have been plugged in or pulled out while the window was in the background.
    let away = document.hidden
    const leave = () => (away = true)
    const comeBack = () => {
      if (away) request()
      away = false
    }
    document.addEventListener('visibilitychange', () => (document.hidden ? leave() : comeBack()), { signal })
    window.addEventListener('blur', leave, { signal })
    window.addEventListener('focus', comeBack, { signal })

    const unsubscribe = kit?.onHotplug(event => void hearHotplug(event))
    signal.addEventListener('abort', () => unsubscribe?.())
  }

  listen()
  return {
    request,
    dispose() {
      life.abort()
      cancelSeries()
      clearTimeout(retryTimer)
    },
  }
}

const SERVICE_NOT_READY = /no handler|not ready|未找到/i

async function askService(kit: KitDevice | undefined, force: boolean): Promise<UsbPresenceProbe> {
  if (!kit) return { ready: false }
  const { ok, exist, sn, cached, timedOut, error, ms } = await kit.probePresenceAsync({ force })
  console.info('[usb-presence] native probe result', {
    force,
    ok,
    exist,
    sn: sn || '(none)',
    cached,
    timedOut,
    error: error ?? '(none)',
    ms,
  })
  // After any other failure the answer holds the kit's last known state.
  const ready = ok || !(timedOut || SERVICE_NOT_READY.test(error ?? ''))
  return ready ? { ready, exist, sn } : { ready }
}
