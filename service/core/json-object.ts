export type JsonObject = Record<string, unknown>

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Undefined for a text that holds anything else. The parser's own errors quote the text, secrets included. */
export function parseJsonObject(text: string): JsonObject | undefined {
  try {
    // Editors and PowerShell on Windows put a mark in front.
    const value: unknown = JSON.parse(text.replace(/^\uFEFF/, ''))
    return isJsonObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** The object below these keys, for looking: undefined when anything else stands on the way. */
export function findObject(parent: unknown, ...path: string[]): JsonObject | undefined {
  if (!isJsonObject(parent)) return undefined
  const [key, ...rest] = path
  return key === undefined ? parent : findObject(ownValue(parent, key), ...rest)
}

/** The object below these keys, for changing. Whatever else stands on the way gives place to an empty one. */
export function objectAt(parent: JsonObject, ...path: string[]): JsonObject {
  return path.reduce((object, key) => {
    // Its members would belong to every object of the process.
    if (key === '__proto__') throw new TypeError(`"${key}" is no valid name`)
    const value = ownValue(object, key)
    return isJsonObject(value) ? value : (object[key] = {} as JsonObject)
  }, parent)
}

/** For a field whose type nobody vouches for: anything but a text reads as an empty one. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

export const trimmedText = (value: unknown): string => textOf(value).trim()

/** Undefined for an empty text too. */
export const givenText = (value: unknown): string | undefined => textOf(value) || undefined

/** As `textOf`: anything but a list reads as an empty one. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The objects of a list; whatever else stands there is left out. */
export const objectsIn = (value: unknown): JsonObject[] => listOf(value).filter(isJsonObject)

/** The fields that hold a text, empty ones aside. */
export function textFieldsOf(record: object): Record<string, string> {
  const fields = Object.entries(record).filter((field): field is [string, string] => textOf(field[1]) !== '')
  return Object.fromEntries(fields)
}

/** Names that come from outside may be those of things that every object inherits. */
export function ownValue<T>(record: Record<string, T>, key: string): T | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined
}

/** Sets the fields that are given: undefined leaves what stands there, null removes it. */
export function assignGiven(target: JsonObject, fields: object): void {
  for (const [key, value] of Object.entries(fields)) {
    if (value === null) delete target[key]
    else if (value !== undefined) target[key] = value
  }
}
