import { loadKoffi } from '../core/koffi'
import { logger } from '../core/logger'

/** A top-level window as Windows sees it, with its edges in screen pixels. */
export interface NativeWindow {
  handle: number
  processId: number
  isVisible: boolean
  rect: { left: number; top: number; right: number; bottom: number }
}

export interface NativeWindows {
  /** The window the user works with; undefined while none has the keyboard. */
  foreground(): NativeWindow | undefined
  /** Undefined for a handle without a window. */
  find(handle: number): NativeWindow | undefined
}

const GA_ROOT = 2

let loaded: NativeWindows | null | undefined

/** Undefined where user32.dll can't be loaded, which is tried only once. */
export function loadWin32Api(): NativeWindows | undefined {
  if (loaded === undefined) {
    try {
      loaded = bindUser32()
    } catch (error) {
      logger.warn('[occlusion] load user32 failed', { error: String(error) })
      loaded = null
    }
  }
  return loaded ?? undefined
}

function bindUser32(): NativeWindows {
  const user32 = loadKoffi().load('user32.dll')
  const getForegroundWindow = user32.func('uintptr_t __stdcall GetForegroundWindow()')
  const getAncestor = user32.func('uintptr_t __stdcall GetAncestor(uintptr_t window, uint32_t flags)')
  const getProcessId = user32.func(
    'uint32_t __stdcall GetWindowThreadProcessId(uintptr_t window, void *processId)',
  )
  const getRect = user32.func('int __stdcall GetWindowRect(uintptr_t window, void *rect)')
  const isVisible = user32.func('int __stdcall IsWindowVisible(uintptr_t window)')

  function find(handle: number): NativeWindow | undefined {
    if (!handle) return undefined
    const root = Number(getAncestor(handle, GA_ROOT)) || handle
    const rect = Buffer.alloc(16)
    const processId = Buffer.alloc(4)
    if (!getRect(root, rect)) return undefined
    getProcessId(root, processId)
    const [left, top, right, bottom] = [0, 4, 8, 12].map(offset => rect.readInt32LE(offset)) as [
      number,
      number,
      number,
      number,
    ]
    return {
      handle: root,
      processId: processId.readUInt32LE(),
      isVisible: Boolean(isVisible(root)),
      rect: { left, top, right, bottom },
    }
  }
  return { find, foreground: () => find(Number(getForegroundWindow())) }
}
