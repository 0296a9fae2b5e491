import { serviceIdOf } from './message-ids'
import type { ShownMessage } from './run-state'

type Outline = Partial<ShownMessage>

/** What has become of an outline in this window, by hand or by another template. "Generate" sends it to the cloud. */
export interface OutlineEdit {
  change: Outline
  /** What the outline was before. The cloud's history may go on with any of it. */
  earlier: Outline[]
  /**
   * Until the change is ordered, it stands above every history. Then a new word of the cloud's counts, which may have taken
   * the order though no reply came.
   */
  isOrdered: boolean
}

/** What stays even if the cloud says something new: it needn't have noted the latest sections and their template. */
const ORDERED = new Set<keyof Outline>(['outline', 'templateCode', 'templateName'])

/** Names an outline among all conversations, whatever id it has here. */
export const outlineKey = (conversationId: string | null, outline: ShownMessage): string =>
  `${conversationId}/${outline.role}/${serviceIdOf(outline)}`

const fieldsOf = (outline: Outline) => Object.keys(outline) as (keyof Outline)[]
const pick = (outline: Outline, fields: (keyof Outline)[]): Outline =>
  Object.fromEntries(fields.map(field => [field, outline[field]]))

/** The edit of an outline that was shown as `outline` until now. The cloud may have renewed it after an order. */
export const withChange = (
  edit: OutlineEdit | undefined,
  outline: ShownMessage,
  change: Outline,
): OutlineEdit => ({
  change: { ...pick(outline, fieldsOf(edit?.change ?? {})), ...change },
  earlier: [...(edit?.earlier ?? []), outline],
  isOrdered: false,
})

/** The conversation's messages with the edited outlines. Unchanged parts stay the same objects. */
export const withEdits = (
  messages: readonly ShownMessage[],
  conversationId: string | null,
  edits: Readonly<Record<string, OutlineEdit>>,
): readonly ShownMessage[] =>
  messages.reduce((list, message, at) => {
    const edit = message.outline && edits[outlineKey(conversationId, message)]
    if (!edit) return list
    const { change, earlier, isOrdered } = edit
    const stays = (field: keyof Outline) =>
      !isOrdered || ORDERED.has(field) || earlier.some(outline => outline[field] === message[field])
    const fields = fieldsOf(change).filter(field => stays(field) && message[field] !== change[field])
    return fields.length > 0 ? list.with(at, { ...message, ...pick(change, fields) }) : list
  }, messages)
