/*
 * Checks what becomes of objects, functions and errors when they pass through the context bridge.
 */
import { expect, test, vi } from 'vitest'
import { contextBridge, copyAcross } from './context-bridge'

// Without a DOM, `instanceof Node` in `copyAcross` would throw a ReferenceError.
vi.stubGlobal('Node', class {})
vi.stubGlobal('window', {})

class Reading {
  value = 1
  /**
   * An arrow function in a field is the object's own property, so it is copied, and its `this`
   * stays the original reading. A method on the prototype would be lost.
   */
  double = () => this.value * 2
}

test('an object crosses as a frozen copy without its class, and its functions answer copies', async () => {
  const reading = new Reading()
  const ask = (list: number[]) => Promise.resolve(list)
  contextBridge.exposeInMainWorld('copy', { reading, ask, hidden: Symbol('x') })
  const { copy } = window as unknown as { copy: { reading: Reading; ask: typeof ask; hidden: unknown } }
  expect(copy.reading).not.toBeInstanceOf(Reading)
  expect(copy.reading.double()).toBe(2)
  expect(copy.hidden).toBeUndefined()
  expect(() => (copy.reading.value = 2)).toThrow(TypeError)
  const list = [1]
  expect(await copy.ask(list)).toEqual(list)
  expect(await copy.ask(list)).not.toBe(list)
  expect(Object.isFrozen(await copy.ask(list))).toBe(false)
})

test('an error crosses with its message alone', () => {
  const fail = () => {
    throw Object.assign(new TypeError('refused'), { code: 7 })
  }
  expect(copyAcross(fail)).toThrow('refused')
  expect(copyAcross(Object.assign(new Error('refused'), { code: 7 }))).not.toHaveProperty('code')
})
