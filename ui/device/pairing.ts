import { createStore } from 'zustand'
import { deviceService } from '../shell/cloud/device-service'
import { useDeviceStore } from '../shell/cloud/device-store'
import { saveSessionDeviceToken } from '../shell/cloud/device-tokens'
import { mergeStoreDevice } from './store-devices'
import { isBoundToAnotherAccountError, scanUsbDevices, type ScannedUsbDevice } from './usb-device-scan'
import { requestUsbPresenceProbe } from './usb-presence-controller'
import { probeUsbPresence, readUsbTriadData } from './usb-probe'

/** A search that ends at once would only flicker. */
const WIZARD_MIN_SEARCH_MS = 1000
/** A kit that has changed on the cable registers with the system anew. */
const USB_HOTPLUG_RESCAN_MS = 600

export interface Pairing {
  step: 'searching' | 'not-found' | 'select' | 'pairing' | 'pair-failed' | 'success'
  found: ScannedUsbDevice[]
  /** The kit that is being paired. */
  selected?: ScannedUsbDevice
}

/**
 * Finds the plugged kit and binds it to the account. Everything the user does, and every change on the cable,
 * makes what ran before unwanted: its late result changes nothing.
 */
export function createPairing({
  onBound,
  onClose,
}: {
  /** The account's list may have changed. */
  onBound: () => unknown
  onClose: () => void
}) {
  const state = createStore<Pairing>()(() => ({ step: 'searching', found: [] }))
  const { getState, setState } = state

  let attempt = 0
  function begin(): () => boolean {
    const own = ++attempt
    return () => own === attempt
  }

  /** The cloud may bind the kit though nobody waits for its answer any more. */
  let bindingSent = false
  let left = false

  async function search(): Promise<void> {
    const isWanted = begin()
    setState({ step: 'searching', found: [], selected: undefined })
    requestUsbPresenceProbe() // else an older answer of its may contradict what is found
    const [found] = await Promise.all([
      scan(),
      new Promise(resolve => setTimeout(resolve, WIZARD_MIN_SEARCH_MS)),
    ])
    if (!isWanted()) return
    setState({ step: found.length ? 'select' : 'not-found', found })
    compareWithCable()
  }

  async function bind(device: ScannedUsbDevice): Promise<void> {
    if (device.bindState !== 'unbound' || getState().step === 'pairing') return
    if (hasLeft(device)) return search()
    const kit = withWholeTriad(device)
    if (!kit) return setState({ step: 'pair-failed', selected: device })

    const isWanted = begin()
    setState({ step: 'pairing', selected: kit })
    const { productId, triadId, secret, deviceSn } = kit
    const proof = { productId, triadId, secret, deviceId: deviceSn }
    try {
      const { status } = await deviceService.activateTriple(proof)
      if (!isWanted()) return
      if (status !== 0) return setState({ step: 'pair-failed' })
      if (hasLeft(kit)) return search()

      bindingSent = true
      const binding = deviceService.bindDevice({ ...proof, deviceSn })
      const { deviceToken } = await binding.finally(() => left && refreshList())
      if (!isWanted()) return
      if (!deviceToken) return setState({ step: 'pair-failed' })
      keepBoundKit(kit, deviceToken)
      setState({ step: 'success' })
    } catch (error) {
      console.error('[AddDeviceWizard] bind 失败', error)
      if (!isWanted()) return
      if (!isBoundToAnotherAccountError(error)) return setState({ step: 'pair-failed' })
      const found = getState().found.map(other =>
        other.deviceSn === deviceSn ? { ...other, bindState: 'others' as const } : other,
      )
      setState({ step: 'select', found })
    }
  }

  function back(): void {
    if (getState().step === 'select') return void search()
    begin()
    setState({ step: 'select' })
  }

  async function close(): Promise<void> {
    await leave()
    onClose()
  }

  async function leave(): Promise<void> {
    begin()
    left = true
    if (!bindingSent) return
    bindingSent = false
    await refreshList()
  }

  async function refreshList(): Promise<void> {
    try {
      await onBound()
    } catch (error) {
      console.warn('[AddDeviceWizard] 关闭前刷新列表失败', error)
    }
  }

  const showsKit = () => ['select', 'pairing', 'pair-failed'].includes(getState().step)
  function searchAnew(): void {
    if (showsKit()) void search()
  }

  /** What the presence controller knows may be newer than what the search has found. */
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

  /** Searches, and searches again whenever the shown kit is pulled out or swapped. Answers the way to end it. */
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
    const cableChanged = () => {
      if (!showsKit()) return
      const probe = probeUsbPresence({ force: true }) // the last answer may be older than the change
      if (probe.ready && !probe.exist) searchSoon()
    }
    navigator.mediaDevices.addEventListener('devicechange', cableChanged, { signal: life.signal })
    const endWatch = useDeviceStore.subscribe((now, before) => {
      if (now.liveUsbSn !== before.liveUsbSn) compareWithCable()
    })
    void search()
    return () => {
      life.abort()
      clearTimeout(timer)
      endHotplug()
      endWatch()
      void leave()
    }
  }

  return { state, start, search, bind, back, close }
}

async function scan(): Promise<ScannedUsbDevice[]> {
  try {
    // Only the cloud's list counts: the store may still hold a kit that was unbound on another computer.
    const result = await scanUsbDevices(useDeviceStore.getState().boundList, [])
    return result.found ? result.devices : []
  } catch (error) {
    console.error('[AddDeviceWizard] scan 失败', error)
    return []
  }
}

/** Pulled out, or another one is in its place. */
function hasLeft({ deviceSn }: ScannedUsbDevice): boolean {
  const probe = probeUsbPresence({ force: true })
  return probe.ready && (!probe.exist || (probe.sn !== '' && probe.sn !== deviceSn))
}

/** A kit that was just plugged in may not have told all of its triad yet. */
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

/** The kit is there before the cloud's list is loaded anew. */
function keepBoundKit(kit: ScannedUsbDevice, deviceToken: string): void {
  const { deviceSn, productId, triadId, name, imageUrl } = kit
  saveSessionDeviceToken({ deviceId: deviceSn, deviceToken })
  const { devices, boundList, setDevices, setSelectedDeviceId, setBoundList } = useDeviceStore.getState()
  const device = {
    id: deviceSn,
    deviceSn,
    name,
    type: 'ipc',
    activity: 'active',
    bindStatus: 'bound',
    lastSeen: new Date().toISOString(),
    deviceToken,
    productId,
    triadId,
  } as const
  setDevices(mergeStoreDevice(device, devices))
  setSelectedDeviceId(deviceSn)

  const isKit = ({ deviceId }: { deviceId: string }) => deviceId.trim() === deviceSn
  setBoundList(
    boundList.some(isKit)
      ? boundList.map(entry => (isKit(entry) ? { ...entry, deviceToken } : entry))
      : [
          ...boundList,
          {
            productId,
            deviceId: deviceSn,
            deviceType: 'ipc',
            deviceName: name,
            online: 1,
            deviceImage: imageUrl,
            iconUrl: imageUrl,
            location: '',
            deviceToken,
            status: { state: 1, lastOnlineTime: '' },
            battery: { visible: false, percentage: 0, isCharging: false },
          },
        ],
  )
}
