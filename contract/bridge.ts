import type { EventArgs, EventChannel, Reply, RequestChannel, Requests } from './channels'
import type { KitDevice } from './usb'

export interface MicrophoneEntry {
  kind: 'audioinput'
  deviceId: string
  label: string
  groupId?: string
}

export type PermissionAnswer = 'granted' | 'denied' | 'prompt' | 'unknown'

/** The objects that the bridge script adds to a page's `window`: the page's only way to the service process. */
export interface BridgeObjects {
  bridge: {
    ipc: {
      invoke<C extends RequestChannel>(channel: C, ...args: Parameters<Requests[C]>): Promise<Reply<C>>
      /** Returns a function that ends the subscription. */
      on<E extends EventChannel>(event: E, listener: (...args: EventArgs<E>) => void): () => void
      once<E extends EventChannel>(event: E, listener: (...args: EventArgs<E>) => void): void
      /** Ends all of the page's subscriptions to the event. */
      off(event: EventChannel): void
    }
    openExternal(address: string): Promise<void>
    platform: 'win32' | 'darwin' | 'linux'
    isDev: boolean
    clipboard: { writeText(text?: string | null): void }
  }
  usbxu: KitDevice
  microphone: { list(): Promise<MicrophoneEntry[]> }
  permissions: {
    getCamera(): Promise<PermissionAnswer>
    getMicrophone(): Promise<PermissionAnswer>
    getMedia(): Promise<{ camera: PermissionAnswer; microphone: PermissionAnswer }>
  }
}
