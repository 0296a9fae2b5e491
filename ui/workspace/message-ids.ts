import type { MessageChange, WorkspaceMessage, WorkspaceRole } from '#contract/meeting-workspace'

/*
 * The service may call an outline like an answer. Here the later one gets an id of its own, whether it comes with the
 * history, a reply or an event.
 */

export interface IdentifiedMessage extends WorkspaceMessage {
  /** The service's id of this message, if another one is shown under it. */
  serviceId?: string
}

/** Messages in which others can stand. So a parent's id that an answer shares never means the answer. */
export const PARENTS = new Set<WorkspaceRole>(['task_understanding', 'report_outline', 'ppt_outline'])

/** The id by which the service knows a message. */
export const serviceIdOf = ({ id, serviceId = id }: Pick<IdentifiedMessage, 'id' | 'serviceId'>): string =>
  serviceId

/** The id that the service's parent of a message has here. */
export const parentIdIn = (messages: readonly IdentifiedMessage[], parentId?: string): string | undefined =>
  messages.findLast(message => serviceIdOf(message) === parentId && PARENTS.has(message.role))?.id ?? parentId

/** The service's message with the ids that it and its parent have among `messages`. */
export function withOwnIds<Change extends MessageChange & Pick<IdentifiedMessage, 'serviceId'>>(
  messages: readonly IdentifiedMessage[],
  change: Change,
): Change {
  const { role } = change
  const serviceId = serviceIdOf(change)
  // A message may take the place of the progress that led to it. One without a role changes the newest with its id.
  const same = messages.findLast(
    message =>
      serviceIdOf(message) === serviceId &&
      (!role || message.role === role || message.role === 'task_progress'),
  )
  const isTaken = !same && messages.some(({ id }) => id === change.id)
  const id = isTaken ? `${role}-${serviceId}` : (same?.id ?? change.id)
  // A run tells what its error is about, the history doesn't always.
  const place = role === 'error' && same && !change.parentMessageId ? same : change
  const parentMessageId = parentIdIn(messages, place.parentMessageId)
  if (id === change.id && parentMessageId === change.parentMessageId) return change
  return {
    ...change,
    id,
    ...(id !== serviceId && { serviceId }),
    ...(parentMessageId && { parentMessageId }),
    ...(place.taskId && { taskId: place.taskId }),
  }
}

/** A page of the history, with the ids that its messages and their parents have beside the `known` ones. */
export function pageWithOwnIds(
  known: readonly IdentifiedMessage[],
  page: readonly IdentifiedMessage[],
): readonly IdentifiedMessage[] {
  const messages = page.map(message => withOwnIds(known, message))
  return messages.map((message, at) => {
    const parent = page.findIndex(({ id, role }) => id === page[at]?.parentMessageId && PARENTS.has(role))
    const parentMessageId = messages[parent]?.id ?? message.parentMessageId
    return parentMessageId === message.parentMessageId ? message : { ...message, parentMessageId }
  })
}
