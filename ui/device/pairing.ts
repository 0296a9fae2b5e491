import { createStore } from 'zustand'
import { deviceService } from '../base/cloud/device-service'
import { useDeviceStore } from '../base/cloud/device-store'
import { pause } from '../base/pause'
import { renewableSignal } from '../base/renewable-signal'
import { bindDevice, refreshBoundList } from './bound-devices'
import { isBoundToAnotherAccountError, scanUsbDevices, type ScannedUsbDevice } from './usb-device-scan'
import { requestUsbPresenceProbe } from './usb-presence-controller'
import { isKitGone, probeUsbPresence, readUsbTriadData } from './usb-probe'

/** A shorter search would only flicker on the screen. */
const WIZARD_MIN_SEARCH_MS = 1000
/** How long a kit takes to register with the system again after a change on the cable. */
const USB_HOTPLUG_RESCAN_MS = 600

export interface Pairing {
  step: 'searching' | 'not-found' | 'select' | 'pairing' | 'pair-failed' | 'success'
  found: ScannedUsbDevice[]
  /** The kit that is being paired. */
  selected?: ScannedUsbDevice
}

/** Finds the plugged-in kit and binds it to the account. The late result of an earlier step is ignored. */
export function createPairing() {
  const state = createStore<Pairing>()(() => ({ step: 'searching', found: [] }))
  const { getState, setState } = state
  /** Renewed by each new step, so that the result of an earlier one is ignored. */
  const wanted = renewableSignal()

  async function search(): Promise<void> {
    const signal = wanted.renew()
    setState({ step: 'searching', found: [], selected: undefined })
    requestUsbPresenceProbe() // else the answer to an older probe may contradict what the search finds
    const [found] = await Promise.all([
      scanUsbDevices().catch((error: unknown) => {
        console.error('[AddDeviceWizard] scan 失败', error)
        return []
      }),
      pause(WIZARD_MIN_SEARCH_MS),
    ])
    if (signal.aborted) return
    setState({ step: found.length ? 'select' : 'not-found', found })
    // The account's list lacks a kit whose binding was answered too late.
    if (found.some(({ bindState }) => bindState === 'bound')) void refreshBoundList()
    compareWithCable()
  }

  async function bind(device: ScannedUsbDevice): Promise<void> {
    if (device.bindState !== 'unbound' || getState().step === 'pairing') return
    const signal = wanted.renew()
    setState({ step: 'pairing', selected: device })
    const isGone = await isKitGone(device.deviceSn)
    if (signal.aborted) return
    if (isGone) return search()
    const kit = withWholeTriad(device)
    if (!kit) return setState({ step: 'pair-failed' })
    setState({ selected: kit })
    const { productId, triadId, secret, deviceSn } = kit
    try {
      const { status } = await deviceService.activateTriple({
        productId,
        triadId,
        secret,
        deviceId: deviceSn,
      })
      if (signal.aborted) return
      if (status !== 0) return setState({ step: 'pair-failed' })
      const isGoneNow = await isKitGone(deviceSn)
      if (signal.aborted) return
      if (isGoneNow) return search()

      const deviceToken = await bindDevice(kit)
      if (!signal.aborted) setState({ step: deviceToken ? 'success' : 'pair-failed' })
    } catch (error) {
      console.error('[AddDeviceWizard] bind 失败', error)
      if (signal.aborted) return
      if (!isBoundToAnotherAccountError(error)) return setState({ step: 'pair-failed' })
      const found = getState().found.map(other =>
        other.deviceSn === deviceSn ? { ...other, bindState: 'others' as const } : other,
      )
      setState({ step: 'select', found })
    }
  }

  function back(): void {
    if (getState().step === 'select') return void search()
    wanted.renew()
    setState({ step: 'select' })
  }

  const showsKit = () => ['select', 'pairing', 'pair-failed'].includes(getState().step)
  function searchAnew(): void {
    if (showsKit()) void search()
  }

  /** Searches again if the presence controller, which sets `liveUsbSn`, has seen a newer change than the search. */
  function compareWithCable(): void {
    const liveUsbSn = useDeviceStore.getState().liveUsbSn?.trim()
    if (liveUsbSn === undefined || !showsKit()) return
    if (!liveUsbSn) {
      console.info('[AddDeviceWizard] liveUsbSn 已确认离线，清空选择页')
      void search()
    } else if (!getState().found.some(({ deviceSn }) => deviceSn === liveUsbSn)) {
      console.info('[AddDeviceWizard] liveUsbSn 与列表不符，重新搜索', liveUsbSn)
      void search()
    }
  }

  /** Searches, and again whenever the shown kit is pulled out or swapped. Returns a function that ends this. */
  function start(): () => void {
    const life = new AbortController()
    let timer: ReturnType<typeof setTimeout> | undefined
    const searchSoon = () => {
      clearTimeout(timer)
      timer = setTimeout(searchAnew, USB_HOTPLUG_RESCAN_MS)
    }
    const endHotplug = window.usbxu.onHotplug(({ kind }) => {
      if (kind === 'changed') searchSoon()
      if (kind !== 'detach') return
      clearTimeout(timer)
      searchAnew()
    })
    const cableChanged = async () => {
      if (!showsKit()) return
      const probe = await probeUsbPresence({ force: true }) // a cached answer may be older than the change
      if (!life.signal.aborted && probe.ready && !probe.exist) searchSoon()
    }
    navigator.mediaDevices.addEventListener('devicechange', () => void cableChanged(), {
      signal: life.signal,
    })
    const endWatch = useDeviceStore.subscribe((now, before) => {
      if (now.liveUsbSn !== before.liveUsbSn) compareWithCable()
    })
    void search()
    return () => {
      life.abort()
      clearTimeout(timer)
      endHotplug()
      endWatch()
      wanted.renew()
    }
  }

  return { state, start, search, bind, back }
}

/** Reads missing ids or the secret again: a kit that was just plugged in may not have given all of them yet. */
function withWholeTriad(device: ScannedUsbDevice): ScannedUsbDevice | undefined {
  const isWhole = ({ productId, triadId, secret }: ScannedUsbDevice) =>
    Boolean(productId && triadId && secret)
  if (isWhole(device)) return device
  const again = { ...device, ...readUsbTriadData() }
  const known = {
    deviceSn: again.deviceSn,
    productId: again.productId || '(empty)',
    triadId: again.triadId || '(empty)',
    hasSecret: again.secret !== '',
  }
  console.info('[AddDeviceWizard] binding triple refresh', known)
  if (isWhole(again)) return again
  console.warn('[AddDeviceWizard] binding aborted: incomplete triple', known)
  return undefined
}
