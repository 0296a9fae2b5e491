import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { pageStorage } from '../base/page-storage'
import { fieldsOf, listOf, text } from '../base/read-record'
import { PARENTS, serviceIdOf } from './message-ids'
import type { ShownMessage } from './run-state'

interface PutAway {
  /** The ids of the cards, and the marks of tasks that were cancelled with them; the newest stand last. */
  ids: string[]
}

/** So many that only cards of talks long past come back. */
const MOST = 1000
const read = fieldsOf<PutAway>({ ids: listOf(text) })

/** The cards that the user has put away. The cloud doesn't learn of it, so this outlives the window and the sign-in. */
export const usePutAway = create<PutAway>()(
  persist((): PutAway => ({ ids: [] }), {
    name: 'ternwick-put-away',
    storage: pageStorage<PutAway>(),
    merge: (kept, state) => ({ ...state, ...read(kept) }),
  }),
)

/** The mark of a plan's task. The services may use a task's id again in the next plan. */
export const taskMark = (planId: string, taskId: string): string => `${planId}/${taskId}`

/** Whether the user has put away what a plan's task had brought. */
export const isCancelled = (planId: string, taskId: string): boolean =>
  usePutAway.getState().ids.includes(taskMark(planId, taskId))

/** A task is cancelled with its outline. */
export function putAway(card: ShownMessage): void {
  const { parentMessageId, taskId } = card
  const marks = parentMessageId && taskId ? [taskMark(parentMessageId, taskId)] : []
  usePutAway.setState(({ ids }) => ({ ids: [...ids, serviceIdOf(card), ...marks].slice(-MOST) }))
}

/**
 * The messages without the cards that were put away, and without what stands in these or tells how their task failed. An
 * answer may have the same id. Older records name a card by the id that it had here.
 */
export function withoutPutAway(messages: readonly ShownMessage[]): readonly ShownMessage[] {
  const { ids } = usePutAway.getState()
  const isPutAway = (message: ShownMessage) =>
    PARENTS.has(message.role) && (ids.includes(serviceIdOf(message)) || ids.includes(message.id))
  const gone = new Set([...ids, ...messages.filter(isPutAway).map(({ id }) => id)])
  const rest = messages.filter(message => !isPutAway(message) && !gone.has(message.parentMessageId ?? ''))
  const markOf = ({ parentMessageId = '', taskId = '' }: ShownMessage) => taskMark(parentMessageId, taskId)
  // The service may have made another outline for a cancelled task.
  const outlined = new Set(rest.filter(({ role }) => PARENTS.has(role)).map(markOf))
  return rest.filter(message => {
    const mark = markOf(message)
    return message.role !== 'error' || !ids.includes(mark) || outlined.has(mark)
  })
}
