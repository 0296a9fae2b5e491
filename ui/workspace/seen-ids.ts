/** A set that never changes, and grows without being copied whole at each step. */
export interface SeenIds {
  newest: ReadonlySet<string>
  older?: SeenIds
}

export const NO_IDS: SeenIds = { newest: new Set() }
const COPIED_AT_MOST = 100

export function hasId(ids: SeenIds | undefined, id: string): boolean {
  for (let part = ids; part; part = part.older) if (part.newest.has(id)) return true
  return false
}

export const addId = (ids: SeenIds, id: string): SeenIds =>
  ids.newest.size < COPIED_AT_MOST
    ? { ...ids, newest: new Set(ids.newest).add(id) }
    : { newest: new Set([id]), older: ids }
