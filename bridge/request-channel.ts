import { ipcRenderer, type IpcRendererEvent } from 'electron'
import type { BridgeObjects } from '#contract/bridge'
import type { EventArgs, EventChannel, Reply, RequestChannel, Requests } from '#contract/channels'
import { events, IPC_HANDLERS_READY_CHANNEL, requests } from '#contract/channels'

const READY_LATCH_TIMEOUT_MS = 60_000

type Listener = (event: IpcRendererEvent, ...args: unknown[]) => void

/** Opens once the service process answers requests, or when it has said nothing for too long. */
let latchOpen = false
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

/** The page's own listeners, so that `off` spares those of the device object. */
const pageListeners = new Map<string, Set<Listener>>()

function subscribe<E extends EventChannel>(event: E, listener: (...args: EventArgs<E>) => void): () => void {
  const wrapper: Listener = (_event, ...args) => listener(...(args as EventArgs<E>))
  const known = pageListeners.get(event) ?? new Set()
  pageListeners.set(event, known.add(wrapper))
  ipcRenderer.on(event, wrapper)
  if (event === 'network-status' && lastNetworkStatus !== undefined)
    listener(...([lastNetworkStatus] as EventArgs<E>))
  return () => {
    known.delete(wrapper)
    ipcRenderer.removeListener(event, wrapper)
  }
}

// The service process sends a status only when it changes, and the page begins to listen long after the first.
let lastNetworkStatus: unknown
ipcRenderer.on('network-status', (_event, online: unknown) => {
  lastNetworkStatus = online
})

function refuseUnless(known: boolean, name: string): void {
  if (!known) throw new Error(`Invalid IPC channel: ${name}`)
}

const isEvent = (name: string): name is keyof typeof events => Object.hasOwn(events, name)

export const bridge: BridgeObjects['bridge'] = {
  ipc: {
    invoke(channel, ...args) {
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
