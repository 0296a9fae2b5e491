import { register } from 'node:module'
import { settings } from '../contract/build-settings-table'
import '../shell/stand-in-names'

/** Imported first, it lets a measurement load modules of the service process outside Electron. */
const shell = new URL('../shell/electron.ts', import.meta.url).href
const hook = `export const resolve = (name, context, next) => next(name === 'electron' ? '${shell}' : name, context)`
register(`data:text/javascript,${encodeURIComponent(hook)}`)

// A build replaces the members of `__SETTINGS__` by their values; without one they are looked up here.
Object.assign(globalThis, { __SETTINGS__: settings })
