import type { ContextBridge } from 'electron'

/** Gives a page the preload script's objects, which live in a context of their own in Electron. */
export const contextBridge: Pick<ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, value) {
    if (name in window)
      throw new Error('Cannot bind an API on top of an existing property on the window object')
    Object.assign(window, { [name]: frozen(copyAcross(value)) })
  },
}

/** A page can't change the objects that it is given, only what their functions answer. */
function frozen(value: unknown): unknown {
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value
  Object.values(value).forEach(frozen)
  return Object.freeze(value)
}

/**
 * Copies a value as Electron does on its way between the two contexts: objects lose their prototype, errors keep only
 * their message and stack, and symbols are lost. A function stays where it is, and each call copies its
 * arguments and its result.
 */
export function copyAcross(value: unknown): unknown {
  if (typeof value === 'function') {
    return (...args: unknown[]) => {
      try {
        return copyAcross((value as (...args: unknown[]) => unknown)(...args.map(copyAcross)))
      } catch (error) {
        throw copyAcross(error)
      }
    }
  }
  if (typeof value === 'symbol') return undefined
  if (typeof value !== 'object' || value === null) return value
  if (value instanceof Promise) {
    return value.then(copyAcross, (error: unknown) => Promise.reject(copyAcross(error) as Error))
  }
  if (value instanceof Error) return Object.assign(new Error(value.message), { stack: value.stack })
  if (Array.isArray(value)) return value.map(copyAcross)
  if (value instanceof Node || value instanceof Blob) return value
  if (ArrayBuffer.isView(value) || value instanceof ArrayBuffer || value instanceof Date) {
    return structuredClone(value)
  }
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, copyAcross(field)]))
}
