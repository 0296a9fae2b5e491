import { serviceIdOf } from './message-ids'
import type { ShownMessage } from './run-state'

/**
 * What the user has made of an outline, with the template that it belongs to. The cloud gets it when the outline is
 * confirmed. Its `content` tells of a built-in template; otherwise the cloud's own words count.
 */
export type OutlineEdit = Partial<Pick<ShownMessage, 'outline' | 'content' | 'templateCode' | 'templateName'>>

/** Names an outline among all conversations, whatever id it has here. */
export const outlineKey = (conversationId: string | null, outline: ShownMessage): string =>
  `${conversationId}/${outline.role}/${serviceIdOf(outline)}`

/** The conversation's messages with the edited outlines. Unchanged parts stay the same objects. */
export const withEdits = (
  messages: readonly ShownMessage[],
  conversationId: string | null,
  edits: Readonly<Record<string, OutlineEdit>>,
): readonly ShownMessage[] =>
  messages.reduce((list, message, at) => {
    const edit = message.outline && edits[outlineKey(conversationId, message)]
    const fields = Object.keys(edit ?? {}) as (keyof OutlineEdit)[]
    return fields.every(field => message[field] === edit?.[field])
      ? list
      : list.with(at, { ...message, ...edit })
  }, messages)
