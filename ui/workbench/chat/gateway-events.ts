import { isRecord, number, text } from '../../base/read-record'
import type { GatewayNotification } from '../../base/stores/gateway-listeners'
import { readMessage, toolCallsOf } from './chat-message'
import type { ChatEvent } from './conversation-rules'

type Fields = Record<string, unknown>
const recordOr = (value: unknown, other: Fields): Fields =>
  isRecord(value) && Object.keys(value).length > 0 ? value : other

export interface SessionEvent extends ChatEvent {
  sessionKey: string
  /** The event's number within its run. */
  seq: number | undefined
}

interface AgentNotification {
  sessionKey: string
  runId: string
  phase: 'started' | 'over' | undefined
  /** The chat event in the notification, if any: some runtimes send all of them this way. */
  event: SessionEvent | undefined
}

const PHASES: Record<string, AgentNotification['phase']> = {
  started: 'started',
  completed: 'over',
  done: 'over',
  finished: 'over',
  end: 'over',
}

/** A message without a state is complete. */
export function readChatMessage(payload: unknown): SessionEvent | undefined {
  if (!isRecord(payload)) return undefined
  const event = recordOr(payload.message, payload)
  if (text(event.state)) return readEvent(event)
  const { runId = event.runId, sessionKey = event.sessionKey } = payload
  return readEvent({ state: 'final', message: event, runId, sessionKey })
}

export function readAgentNotification({ params }: GatewayNotification): AgentNotification {
  const outer = isRecord(params) ? params : {}
  const data = recordOr(outer.data, {})
  const field = (name: string) => outer[name] ?? data[name]
  const [runId, sessionKey, state, message] = ['runId', 'sessionKey', 'state', 'message'].map(field)
  // A run's tools and thoughts have beginnings and ends of their own.
  const isOfRun = !text(outer.stream) || outer.stream === 'lifecycle'
  return {
    sessionKey: text(sessionKey) ?? '',
    runId: text(runId) ?? '',
    phase: isOfRun ? PHASES[String(data.phase ?? outer.phase)] : undefined,
    event:
      state || isRecord(message)
        ? readEvent({ ...data, runId, sessionKey, state, message, seq: field('seq') })
        : undefined,
  }
}

/** Tells the talk whose record has got a question, or a tool's call. That an answer is complete is told in other ways. */
export function readStoredStep(payload: unknown): string | undefined {
  const { sessionKey, message } = isRecord(payload) ? payload : {}
  const stored = readMessage(message)
  return stored && (stored.role === 'user' || toolCallsOf(stored).length > 0) ? text(sessionKey) : undefined
}

function readEvent(event: Fields): SessionEvent {
  const message = isRecord(event.message) ? event.message : undefined
  const hasEnded = message && (message.stopReason ?? message.stop_reason)
  return {
    state: text(event.state) ?? (hasEnded ? 'final' : 'delta'),
    runId: text(event.runId) ?? '',
    sessionKey: text(event.sessionKey) ?? '',
    seq: number(event.seq),
    message: readMessage(message),
    errorMessage: text(event.errorMessage),
  }
}

const REPEATED_WITHIN_MS = 30_000

/**
 * The same event may come twice, as a chat message and in an agent's notification. Only events with a number can be
 * recognised.
 */
export function repeatedEvents(): (event: SessionEvent, now: number) => boolean {
  const seen = new Map<string, number>()
  return ({ runId, sessionKey, seq, state }, now) => {
    if (seq === undefined) return false
    for (const [key, at] of seen) {
      if (now - at < REPEATED_WITHIN_MS) break
      seen.delete(key)
    }
    const key = [runId, sessionKey, seq, state].join('|')
    if (seen.has(key)) return true
    seen.set(key, now)
    return false
  }
}
