/*
 * Links a page to the service process and builds the `process` and `require` that the bridge
 * script runs with. Calls and events share one WebSocket: `invoke` files its promise under a
 * number, and the message handler settles it by that number or, for an event, runs the listeners.
 * The page's keys, screen capture and new windows are adapted in the same call, partly through
 * `invoke`, so calls may be made before the socket is open.
 */
import type { IpcRenderer, IpcRendererEvent } from 'electron'
import type { DisplayCapture } from '../session'
import { decode, encode } from '../wire'
import { holdBrowserBack } from './browser-features'
import { answerDisplayCapture } from './computer-sound'
import { contextBridge } from './context-bridge'
import { adaptToFrame } from './frame'
import { askAboutKeys } from './keys'
import { handOverNewWindows } from './new-windows'
import { nativeCaller, nativeModules, showKitCamera } from './native'

/** What the shell tells a page about itself. */
export interface PageSettings {
  secret: string
  platform: string
  /** The path of the module that stands in for the meeting kit's library. */
  kitLibrary: string | undefined
  /** Whether the system draws a title bar and buttons around the page. */
  hasFrame: boolean
}

type Listener = (event: IpcRendererEvent, ...args: unknown[]) => void
type FromService =
  | { id: number; result: unknown }
  | { id: number; error: string }
  | { event: string; args: unknown[] }

/** Gives the bridge script what Electron gives a preload script. */
export function connect({ secret, platform, kitLibrary, hasFrame }: PageSettings) {
  const listeners = new Map<string, Set<Listener>>()
  const waiting = new Map<
    number,
    { channel: string; resolve(value: unknown): void; reject(error: Error): void }
  >()
  // Messages encoded before the socket opened, in the order of their calls; `onopen` sends them in
  // that order and empties the list.
  const unsent: (string | Uint8Array<ArrayBuffer>)[] = []
  let lastId = 0

  const socket = new WebSocket(`ws://${location.host}/__shell/socket?secret=${secret}`)
  // By default binary messages arrive as Blobs, which can only be read asynchronously, while the
  // handler decodes at once.
  socket.binaryType = 'arraybuffer'
  socket.onopen = () => {
    for (const message of unsent.splice(0)) socket.send(message)
  }
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
    const message = decode(data) as FromService
    if ('event' in message) {
      const event = { sender: ipcRenderer, ports: [] } as unknown as IpcRendererEvent
      // The loop runs over a copy, so a listener added during an event first hears the next one,
      // and one removed meanwhile still hears this one.
      for (const listener of [...(listeners.get(message.event) ?? [])]) listener(event, ...message.args)
      return
    }
    const caller = waiting.get(message.id)
    waiting.delete(message.id)
    if ('error' in message) {
      // With no caller under this id, `?.` skips the arguments too, so `caller.channel` isn't read
      // from undefined.
      caller?.reject(new Error(`Error invoking remote method '${caller.channel}': ${message.error}`))
    } else caller?.resolve(message.result)
  }

  const ipcRenderer: Pick<IpcRenderer, 'invoke'> &
    Record<'on' | 'removeListener', (name: string, listener: Listener) => void> = {
    invoke(channel, ...args: unknown[]) {
      return new Promise((resolve, reject) => {
        const id = ++lastId
        // Encoding comes before the entry in `waiting`: if it throws, the promise rejects and no
        // entry stays behind.
        const message = encode({ id, channel, args })
        waiting.set(id, { channel, resolve, reject })
        if (socket.readyState === WebSocket.OPEN) socket.send(message)
        else unsent.push(message)
      })
    },
    // Listeners form a set, so one that is added twice under a name runs once per event.
    on: (name, listener) => void listeners.set(name, (listeners.get(name) ?? new Set()).add(listener)),
    removeListener: (name, listener) => void listeners.get(name)?.delete(listener),
  }

  if (hasFrame) {
    adaptToFrame(() => {
      ipcRenderer.invoke('windowChanged', document.hasFocus()).catch(() => undefined) // the window is closing
    })
  }
  holdBrowserBack(platform)
  askAboutKeys(secret)
  const ask = nativeCaller(secret)
  showKitCamera(() => ask('kitCameras') as unknown as MediaDeviceInfo[])
  answerDisplayCapture(() => ipcRenderer.invoke('getDisplayMedia') as Promise<DisplayCapture>)
  // On a machine without a network Chromium would report "offline", although the stand-ins need no network.
  // Pages ask the service process whether there is internet.
  Object.defineProperty(navigator, 'onLine', { value: true })

  handOverNewWindows(address => void ipcRenderer.invoke('openWindow', address))

  const modules: Record<string, unknown> = {
    electron: { contextBridge, ipcRenderer },
    ...nativeModules(ask, kitLibrary),
  }
  return {
    process: { platform, env: { TERNWICK_USBXU_LIBRARY: kitLibrary }, versions: {} },
    require(name: string): unknown {
      if (name in modules) return modules[name]
      throw new Error(`The bridge script can't load '${name}' in this shell`)
    },
  }
}
