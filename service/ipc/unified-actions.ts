/** What a module of the envelope can do. An action raises what it can't. */
export type Actions = Record<string, (payload: unknown) => unknown>

/** The arguments of an action, given by position or by name. */
export function argumentsOf(payload: unknown, ...names: string[]): unknown[] {
  if (Array.isArray(payload)) return payload
  if (typeof payload !== 'object' || !payload) return []
  return names.map(name => (payload as Record<string, unknown>)[name])
}
