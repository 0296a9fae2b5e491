/*
 * Puts 500 messages into the workspace store, then sends it 5,000 pieces of one answer, three
 * times over, keeping the best time for each position. Cloning all messages is the baseline: what
 * a store would pay if it copied them at each piece. At the end an identity check shows whether
 * the store still holds the very objects it was given.
 */
import './page-modules'
import type { ShownMessage } from '../ui/workspace/run-state'
import { report } from './report'

const MESSAGES = 500
const DELTAS = 5000
/** Each delta is measured so often and its best time counts: other programs are at work too. */
const ROUNDS = 3

/** How long a growing answer takes the store below a conversation of 500 messages. */
export default async function workspaceDeltas(): Promise<void> {
  const { useMeetingWorkspaceStore } = await import('../ui/workspace/workspace-store')
  const { dispatchRunAction } = await import('../ui/workspace/messages')
  const messages = Array.from({ length: MESSAGES }, (_, index) => ({
    id: `message-${index}`,
    role: index % 2 ? 'assistant' : 'user',
    content: 'We move the opening to the first week of May and tell the sales team today. '.repeat(20),
    createdAt: index,
  })) satisfies ShownMessage[]
  dispatchRunAction({ type: 'messages.hydrate', messages })

  const answer = { id: 'answer', role: 'assistant', content: 'a few more words ', createdAt: 0 } as const
  const delta = { runId: 'run', eventType: 'assistant.delta', createdAt: 0, message: answer } as const
  // The event id differs in each call, from "0-0" to "2-4999", so no round repeats an event. The
  // store isn't reset between rounds.
  const times = measure(eventId =>
    dispatchRunAction({ type: 'event.received', event: { ...delta, eventId } }),
  )
  const copies = measure(() => structuredClone(messages))
  const total = (all: number[]) => all.reduce((sum, time) => sum + time, 0)
  report('5,000 deltas in all', total(times), ['copying the messages at each', total(copies)], 2000)
  report('The slowest one', Math.max(...times), ['copying the messages', Math.max(...copies)], 5)

  const { messages: after } = useMeetingWorkspaceStore.getState()
  // Compares identity, so an equal copy counts as changed. The answer's own message isn't looked
  // at.
  const kept = messages.every((message, index) => message === after[index])
  console.log(kept ? 'Unchanged messages stay the same objects' : 'Unchanged messages were COPIED')
  if (!kept) process.exitCode = 1
}

function measure(act: (name: string) => void): number[] {
  const best = Array.from({ length: DELTAS }, () => Infinity)
  for (let round = 0; round < ROUNDS; round++)
    for (const [index, time] of best.entries()) {
      const start = performance.now()
      act(`${round}-${index}`)
      // Times of 0.9, 0.4 and 0.6 ms in the three rounds leave 0.4. The starting `Infinity` gives
      // way to the first.
      best[index] = Math.min(time, performance.now() - start)
    }
  return best
}
