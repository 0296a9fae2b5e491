/*
 * Carries the page's requests to the service process and that process's events back to the page.
 * The page's channel names are checked against the contract first; requests then wait at a shared
 * latch, while subscriptions take effect at once. Each subscription has its own wrapper,
 * remembered by event, so that it can be ended alone or together with the page's others.
 */
import { ipcRenderer, type IpcRendererEvent } from 'electron'
import type { BridgeObjects } from '#contract/bridge'
import type { EventArgs, EventChannel, Reply, RequestChannel, Requests } from '#contract/channels'
import { events, IPC_HANDLERS_READY_CHANNEL, requests } from '#contract/channels'

const READY_LATCH_TIMEOUT_MS = 60_000

type Listener = (event: IpcRendererEvent, ...args: unknown[]) => void

/** Requests wait until the latch is open: when the service process is ready, or has not reported for too long. */
let latchOpen = false
/**
 * A failed readiness call opens the latch as well. Without the `catch` the latch would reject, and
 * so would the requests waiting on it.
 */
const latch = Promise.race([
  ipcRenderer.invoke(IPC_HANDLERS_READY_CHANNEL).catch(() => undefined),
  new Promise(resolve => setTimeout(resolve, READY_LATCH_TIMEOUT_MS)),
]).then(() => {
  latchOpen = true
})

export async function invokeWhenReady<C extends RequestChannel>(
  channel: C,
  ...args: Parameters<Requests[C]>
): Promise<Reply<C>> {
  if (!latchOpen) await latch
  return ipcRenderer.invoke(channel, ...args) as Promise<Reply<C>>
}

/** The listeners that the page added. `off` removes only these, not those of the kit's object, `usbxu`. */
const pageListeners = new Map<string, Set<Listener>>()

function subscribe<E extends EventChannel>(event: E, listener: (...args: EventArgs<E>) => void): () => void {
  // Keeps Electron's event object from the page. The same listener subscribed twice gets two
  // wrappers, and each ends separately.
  const wrapper: Listener = (_event, ...args) => listener(...(args as EventArgs<E>))
  const known = pageListeners.get(event) ?? new Set()
  pageListeners.set(event, known.add(wrapper))
  ipcRenderer.on(event, wrapper)
  // `undefined` means that no status has come yet. A last status of `false` is passed on like any
  // other.
  if (event === 'network-status' && lastNetworkStatus !== undefined)
    listener(...([lastNetworkStatus] as EventArgs<E>))
  return () => {
    known.delete(wrapper)
    ipcRenderer.removeListener(event, wrapper)
  }
}

// The service process sends the network status only when it changes. Pages that begin to listen later get the last one.
let lastNetworkStatus: unknown
// Listens from the moment the module loads, so a status that comes before the page subscribes
// isn't lost.
ipcRenderer.on('network-status', (_event, online: unknown) => {
  lastNetworkStatus = online
})

function refuseUnless(known: boolean, name: string): void {
  if (!known) throw new Error(`Invalid IPC channel: ${name}`)
}

/**
 * `hasOwn` turns down inherited names such as "toString", which `in` would accept.
 */
const isEvent = (name: string): name is keyof typeof events => Object.hasOwn(events, name)

export const bridge: BridgeObjects['bridge'] = {
  ipc: {
    invoke(channel, ...args) {
      // An unknown name throws at the call itself and doesn't come back as a rejected promise.
      refuseUnless(Object.hasOwn(requests, channel), channel)
      return invokeWhenReady(channel, ...args)
    },
    on(event, listener) {
      refuseUnless(isEvent(event), event)
      return subscribe(event, listener)
    },
    once(event, listener) {
      refuseUnless(isEvent(event) && events[event].once, event)
      const end = subscribe(event, (...args) => {
        // Ends first, so a listener that throws is still not called a second time.
        end()
        listener(...args)
      })
    },
    off(event) {
      for (const listener of pageListeners.get(event) ?? []) ipcRenderer.removeListener(event, listener)
      pageListeners.delete(event)
    },
  },
  openExternal: address => invokeWhenReady('shell:openExternal', address),
  platform: process.platform as BridgeObjects['bridge']['platform'],
  isDev: Boolean(process.env['ELECTRON_RENDERER_URL']),
  clipboard: {
    writeText(text) {
      navigator.clipboard
        .writeText(text ?? '')
        .catch((error: unknown) => console.warn('Nothing was copied to the clipboard:', error))
    },
  },
}
