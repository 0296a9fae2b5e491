import { app } from 'electron'
import { readFileSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { writeJsonFileSync } from './json-file'
import { parseJsonObject } from './json-object'
import { logger } from './logger'

interface JsonStore<T extends object> {
  /** The stored value, else the default. */
  get<K extends keyof T>(key: K): T[K]
  /** The file is written when this returns. `undefined` removes the key. */
  set<K extends keyof T>(key: K, value: T[K]): void
  setMany(values: Partial<T>): void
  /** Back to the defaults. */
  clear(): void
  all(): T
}

/** A named store that is opened at its first use: while modules are being loaded, there is no user-data folder yet. */
export function lazyJsonStore<T extends object>(name: string, defaults: () => T): () => JsonStore<T> {
  let store: JsonStore<T> | undefined
  return () => (store ??= openJsonStore(name, defaults()))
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

  /** Leaves out values of another type than their default: the file may have been edited by hand. */
  const readKnown = () =>
    Object.fromEntries(
      Object.entries(readObject(path)).filter(([key, value]) =>
        Object.hasOwn(defaults, key) ? isAlike(value, defaults[key as keyof T]) : true,
      ),
    )
  const read = (): T => ({ ...defaults, ...readKnown() })
  const write = (values: T) => writeJsonFileSync(path, values, { mode: 0o600 })

  // Missing defaults are stored at once: one made at run time, like a token, has to be the same at the next start.
  const stored = readKnown()
  if (Object.keys(defaults).some(key => !Object.hasOwn(stored, key))) write({ ...defaults, ...stored })

  return {
    get(key) {
      const values = read()
      return Object.hasOwn(values, key) ? values[key] : (undefined as T[typeof key])
    },
    set: (key, value) => write({ ...read(), [key]: value }),
    setMany: values => write({ ...read(), ...values }),
    clear: () => write(defaults),
    all: read,
  }
}

/** A default of null fits any value: it means that there is none yet. */
const isAlike = (value: unknown, standard: unknown): boolean =>
  standard === null ||
  (value !== null && typeof value === typeof standard && Array.isArray(value) === Array.isArray(standard))

function readObject(path: string): object {
  let text: string
  try {
    text = readFileSync(path, 'utf8')
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {}
    throw error
  }
  const parsed = parseJsonObject(text)
  if (parsed) return parsed
  const aside = `${path}.unreadable-${Date.now()}`
  renameSync(path, aside)
  logger.warn(`${path} holds no JSON object. It is kept as ${aside}, and the defaults hold.`)
  return {}
}
