/*
 * Puts small replacements for a browser's globals in place and adds a second module hook to the
 * one of our-shell.
 */
import './our-shell'
import { register } from 'node:module'

/** Imported first, it lets a measurement load modules of the pages outside a browser. */
const newStorage = (entries = new Map<string, string>()) => ({
  // Browser storage answers null for a missing name, where a `Map` gives undefined.
  getItem: (name: string) => entries.get(name) ?? null,
  setItem: (name: string, value: string) => void entries.set(name, value),
  removeItem: (name: string) => void entries.delete(name),
})
const localStorage = newStorage()
/**
 * Defining the property also replaces a global that has just a getter, where an assignment would
 * fail.
 */
const stub = (name: string, value: unknown) => Object.defineProperty(globalThis, name, { value })
stub('localStorage', localStorage)
stub('sessionStorage', newStorage())
stub('window', { localStorage })
stub('navigator', { language: 'en', onLine: true })

const hook = `export const resolve = (name, context, next) =>
  name.endsWith('?inline') ? { url: 'data:text/javascript,export default ""', shortCircuit: true } : next(name, context)`
register(`data:text/javascript,${encodeURIComponent(hook)}`)
