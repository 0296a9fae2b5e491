/** Runs in every window before the page does, in a context of its own, and gives the page four objects. */
import { contextBridge } from 'electron'
import { microphone, permissions } from './media'
import { bridge } from './request-channel'
import { usbxu } from './usbxu'

contextBridge.exposeInMainWorld('bridge', bridge)
contextBridge.exposeInMainWorld('usbxu', usbxu)
contextBridge.exposeInMainWorld('microphone', microphone)
contextBridge.exposeInMainWorld('permissions', permissions)
