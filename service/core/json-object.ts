export type JsonObject = Record<string, unknown>

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Undefined unless the text holds a JSON object. The parser's error is dropped: it quotes the text and its secrets. */
export function parseJsonObject(text: string): JsonObject | undefined {
  try {
    // Editors and PowerShell on Windows put a byte order mark in front.
    const value: unknown = JSON.parse(text.replace(/^\uFEFF/, ''))
    return isJsonObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** The object that these keys lead to, undefined when there is none. */
export function findObject(parent: unknown, ...path: string[]): JsonObject | undefined {
  if (!isJsonObject(parent)) return undefined
  const [key, ...rest] = path
  return key === undefined ? parent : findObject(ownValue(parent, key), ...rest)
}

/** The object that these keys lead to, made where it is missing. Anything else on the way gives place to an object. */
export function objectAt(parent: JsonObject, ...path: string[]): JsonObject {
  return path.reduce((object, key) => {
    // Whatever is set on `__proto__` appears in every object of the process.
    if (key === '__proto__') throw new TypeError(`"${key}" is no valid name`)
    const value = ownValue(object, key)
    return isJsonObject(value) ? value : (object[key] = {} as JsonObject)
  }, parent)
}

/** The value if it is a text, else an empty text: for fields whose type isn't certain. */
export const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

export const trimmedText = (value: unknown): string => textOf(value).trim()

/** The value if it is a text that isn't empty, else undefined. */
export const givenText = (value: unknown): string | undefined => textOf(value) || undefined

/** The value if it is a list, else an empty list. */
export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/** The objects in a list, without anything else that stands there. */
export const objectsIn = (value: unknown): JsonObject[] => listOf(value).filter(isJsonObject)

/** The fields that hold a text, without the empty ones. */
export function textFieldsOf(record: object): Record<string, string> {
  const fields = Object.entries(record).filter((field): field is [string, string] => textOf(field[1]) !== '')
  return Object.fromEntries(fields)
}

/** Reads a key that comes from outside: it may name something that every object inherits, such as "constructor". */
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
