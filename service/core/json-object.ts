export type JsonObject = Record<string, unknown>

export function isJsonObject(value: unknown): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** Undefined for a text that holds anything else. The parser's own errors quote the text, secrets included. */
export function parseJsonObject(text: string): JsonObject | undefined {
  try {
    const value: unknown = JSON.parse(text)
    return isJsonObject(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** The object below a key, made when there is none. A value of another kind is replaced. */
export function objectAt(parent: JsonObject, key: string): JsonObject {
  const present = parent[key]
  if (isJsonObject(present)) return present
  return (parent[key] = {})
}
