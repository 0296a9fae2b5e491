import { register } from 'node:module'
import { settings } from '../contract/build-settings-table'
import '../shell/stand-in-names'

/** Imported first, it lets a measurement load modules of the service process outside Electron. */
const shell = new URL('../shell/electron.ts', import.meta.url).href
const hook = `export const resolve = (name, context, next) => next(name === 'electron' ? '${shell}' : name, context)`
register(`data:text/javascript,${encodeURIComponent(hook)}`)

// What the build puts in place of its members.
Object.assign(globalThis, { __SETTINGS__: settings })
