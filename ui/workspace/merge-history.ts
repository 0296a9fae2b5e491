import type { ShownMessage } from './run-state'

/**
 * Puts the cloud's newest messages, `page`, below the older ones that the user has loaded. A message that only this
 * window has stays behind the message that it followed, or before the first one that the cloud has, too.
 */
export function mergeHistory(
  before: readonly ShownMessage[],
  page: readonly ShownMessage[],
): readonly ShownMessage[] {
  const joint = Math.max(
    before.findIndex(({ id }) => id === page[0]?.id),
    0,
  )
  const known = new Map(before.map(message => [message.id, message]))
  const merged = page.map(message => asKnown(known.get(message.id), message))
  // The cloud gives the questions that were asked here ids of its own, so their words are compared.
  const isSame = (message: ShownMessage) => (other: ShownMessage) =>
    other.id === message.id ||
    (message.role === 'user' &&
      other.role === 'user' &&
      other.content === message.content &&
      !known.has(other.id))

  const placeOf = (message: ShownMessage) => merged.findLastIndex(isSame(message))

  // The cloud may take a question only after later ones, and then has it below them.
  const above = before.slice(0, joint)
  const taken = new Set(above.filter(one => one.local && placeOf(one) >= 0).map(({ id }) => id))
  const stays = ({ id, parentMessageId = '' }: ShownMessage) => !taken.has(id) && !taken.has(parentMessageId)
  const older = above.filter(stays)

  const newer = before.slice(joint)
  let at = newer.map(placeOf).find(place => place >= 0) ?? merged.length
  for (const message of newer) {
    const found = placeOf(message)
    if (found >= 0) {
      at = found + 1
      taken.add(message.id)
    } else if (message.local === 'unsent' && stays(message)) merged.splice(at++, 0, message)
  }
  return [...older, ...merged]
}

/** An unchanged message stays the same object, so that it isn't drawn anew. */
function asKnown(before: ShownMessage | undefined, message: ShownMessage): ShownMessage {
  return before && JSON.stringify(before) === JSON.stringify(message) ? before : message
}
