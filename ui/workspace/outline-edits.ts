import { serviceIdOf } from './message-ids'
import type { ShownMessage } from './run-state'

/**
 * What the user has made of an outline, by hand or by another template, with the template that it belongs to. The cloud
 * gets it when the outline is confirmed. Its `content` tells of a built-in template, until the cloud says something else
 * than it did before.
 */
export interface OutlineEdit extends Partial<
  Pick<ShownMessage, 'outline' | 'content' | 'templateCode' | 'templateName'>
> {
  contentBefore?: string
  /** All that the cloud has changed with the template. It counts as long as the history names another one. */
  answer?: Partial<ShownMessage>
}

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
    if (!edit) return list
    const { content = '', contentBefore, answer, ...others } = edit
    const isOlder = answer && message.templateCode !== others.templateCode
    const newest = isOlder ? { ...message, ...answer } : message
    const edited = {
      ...newest,
      ...others,
      content: newest.content === contentBefore ? content : newest.content,
    }
    const fields = Object.keys(edited) as (keyof typeof edited)[]
    return fields.every(field => message[field] === edited[field]) ? list : list.with(at, edited)
  }, messages)
