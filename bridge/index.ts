/** Runs in every window before its page, apart from it, and hands it four objects. */
import { contextBridge } from 'electron'
import { microphone, permissions } from './media'
import { bridge } from './request-channel'

contextBridge.exposeInMainWorld('bridge', bridge)
contextBridge.exposeInMainWorld('microphone', microphone)
contextBridge.exposeInMainWorld('permissions', permissions)
