import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { pageStorage } from '../base/page-storage'
import { fieldsOf, listOf, text } from '../base/read-record'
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

/** A task is cancelled with its outline. */
export function putAway({ id, parentMessageId, taskId }: ShownMessage): void {
  const marks = parentMessageId && taskId ? [taskMark(parentMessageId, taskId)] : []
  usePutAway.setState(({ ids }) => ({ ids: [...ids, id, ...marks].slice(-MOST) }))
}

/** Whether neither the message nor the card in which it stands has been put away. */
export function isWanted({ id, parentMessageId = '' }: ShownMessage): boolean {
  const { ids } = usePutAway.getState()
  return !ids.includes(id) && !ids.includes(parentMessageId)
}
