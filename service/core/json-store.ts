import { app } from 'electron'
import { copyFileSync, readFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { errorText } from '#contract/error-text'
import { reasonText } from '#contract/reasons'
import { writeJsonFileSync } from './json-file'
import { parseJsonObject } from './json-object'
import { logger } from './logger'
import { patiently } from './move'
import { isNoFile, statFileSync } from './stat-file'

interface JsonStore<T extends object> {
  /** The stored value, else the default. */
  get<K extends keyof T>(key: K): T[K]
  /** The file is written when this returns. `undefined` removes the key. Refuses a value of another type than its default. */
  set<K extends keyof T>(key: K, value: T[K]): void
  setMany(values: Partial<T>): void
  /** Back to the defaults. */
  clear(): void
  all(): T
}

/**
 * A named store that is opened at its first use: while modules are being loaded, there is no user-data folder yet. When
 * the file can't be read, `goOnWithDefaults` is told, if it is given: until the application ends, the defaults hold then
 * and every change is refused. Otherwise each use fails.
 */
export function lazyJsonStore<T extends object>(
  name: string,
  defaults: () => T,
  goOnWithDefaults?: (failure: Error) => void,
): () => JsonStore<T> {
  const open = () => {
    const values = defaults()
    try {
      return openJsonStore(name, values)
    } catch (failure) {
      if (!goOnWithDefaults) throw failure
      goOnWithDefaults(failure as Error)
      const refuse = () => {
        throw failure
      }
      return storeOf(() => ({ ...values }), refuse, refuse)
    }
  }
  let store: JsonStore<T> | undefined
  return () => (store ??= open())
}

/**
 * A named store: one JSON object in a file of the user-data folder that only its owner can read.
 * Every call reads the file and nothing is kept in memory, so a store may be opened in several places.
 */
export function openJsonStore<T extends object>(
  name: string,
  defaults: T,
  folder: string = app.getPath('userData'),
): JsonStore<T> {
  const path = join(folder, `${name}.json`)

  const fits = ([key, value]: [string, unknown]) =>
    !Object.hasOwn(defaults, key) || isAlike(value, defaults[key as keyof T])
  /** Leaves out values of another type than their default: the file may have been edited by hand. */
  const knownIn = (found: object) => Object.fromEntries(Object.entries(found).filter(fits))
  const read = (): T => ({ ...defaults, ...knownIn(readObject(path)) })
  const write = (values: T) => writeJsonFileSync(path, values, { mode: 0o600 })
  const change = (edit: (values: T) => T) => {
    const found = readObject(path)
    const known = knownIn(found)
    const values = edit({ ...defaults, ...known })
    const odd = Object.entries(values).find(entry => entry[1] !== undefined && !fits(entry))
    if (odd) throw new TypeError(`Invalid value: ${odd[0]} is of another type`)
    if (Object.keys(known).length < Object.keys(found).length) {
      const copy = nameOfCopy(path)
      copyFileSync(path, copy)
      logger.warn(`Not all values in ${path} are of the right type. The former file is kept as ${copy}.`)
    }
    write(values)
  }

  // Missing defaults are stored at once: one made at run time, like a token, has to be the same at the next start.
  const stored = knownIn(readObject(path))
  if (Object.keys(defaults).some(key => !Object.hasOwn(stored, key))) {
    try {
      change(values => values)
    } catch (error) {
      logger.error(`New defaults aren't stored in ${path} until its next change:`, error)
    }
  }

  const clear = () => {
    readObject(path) // raises where the file may not be replaced
    write(defaults)
  }
  return storeOf(read, change, clear)
}

function storeOf<T extends object>(
  read: () => T,
  change: (edit: (values: T) => T) => void,
  clear: () => void,
): JsonStore<T> {
  return {
    get(key) {
      const values = read()
      return Object.hasOwn(values, key) ? values[key] : (undefined as T[typeof key])
    },
    set: (key, value) => change(values => ({ ...values, [key]: value })),
    setMany: changes => change(values => ({ ...values, ...changes })),
    clear,
    all: read,
  }
}

/** A default of null fits any value: it means that there is none yet. */
const isAlike = (value: unknown, standard: unknown): boolean =>
  standard === null ||
  (value !== null && typeof value === typeof standard && Array.isArray(value) === Array.isArray(standard))

/** What the file holds; an empty object if there is none. */
function readObject(path: string): object {
  let text: string
  try {
    text = patiently(() => {
      statFileSync(path)
      return readFileSync(path, 'utf8')
    })
  } catch (cause) {
    if (isNoFile(cause, path)) return {}
    throw new Error(reasonText("{path} can't be read: {reason}", { path, reason: errorText(cause) }), {
      cause,
    })
  }
  const parsed = parseJsonObject(text)
  if (parsed) return parsed
  const aside = nameOfCopy(path)
  renameSync(path, aside)
  logger.warn(`${path} holds no JSON object. It is kept as ${aside}, and the defaults hold.`)
  return {}
}

const nameOfCopy = (path: string) => `${path}.unreadable-${Date.now()}`
