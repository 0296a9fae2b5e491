import type { RequestChannel, Requests } from '#contract/channels'
import { handle } from '../core/request-channel'
import type { Services } from '../services'

/** What the common envelope answers, by "<module>:<action>". An action raises what it can't. */
export type EnvelopeActions = Map<string, (payload: unknown) => unknown>

/** What a group of handlers is given. */
export interface Doors extends Services {
  actions: EnvelopeActions
}

type Arguments<C extends RequestChannel> = Parameters<Requests[C]>
type Run<C extends RequestChannel> = (
  ...args: Arguments<C>
) => ReturnType<Requests[C]> | Promise<Awaited<ReturnType<Requests[C]>>>

interface Operation<C extends RequestChannel> {
  run: Run<C>
  /** Finds the arguments in the envelope's payload. Undefined refuses it. */
  readArguments?: (payload: unknown) => Arguments<C> | undefined
  /** What the envelope does where that differs from the channel. */
  runInEnvelope?: (...args: Arguments<C>) => unknown
}

/**
 * Opens both doors of each operation: the channel of its name, and the action of that name in the envelope.
 * `onChannel` hears who still comes by the first.
 */
export function registerOperations(
  actions: EnvelopeActions,
  operations: { [C in RequestChannel]?: Operation<C> },
  onChannel: (channel: string) => void = () => {},
): void {
  for (const [channel, operation] of Object.entries(operations)) {
    const { run, runInEnvelope = run, readArguments = () => [] } = operation as Operation<'app:version'>
    handle(channel as 'app:version', (...args) => {
      onChannel(channel)
      return run(...args)
    })
    actions.set(channel, payload => {
      const args = readArguments(payload)
      if (!args) throw new Error(`Invalid ${channel.replace(':', '.')} payload`)
      return runInEnvelope(...args)
    })
  }
}

/** The arguments of an action, given by position or by name. */
export function argumentsOf(payload: unknown, ...names: string[]): unknown[] {
  if (Array.isArray(payload)) return payload
  if (typeof payload !== 'object' || !payload) return []
  return names.map(name => (payload as Record<string, unknown>)[name])
}

/** The only argument of an action, given as it is or by name. */
export function argumentOf(payload: unknown, name: string): unknown {
  return typeof payload === 'object' ? argumentsOf(payload, name)[0] : payload
}

export const isFilled = (value: unknown): value is string => typeof value === 'string' && value !== ''
