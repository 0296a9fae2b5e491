import type { RequestChannel, Requests } from '#contract/channels'
import { handle } from '../core/request-channel'
import type { Services } from '../services'

/** The operations that `app:request` can do, by "<module>:<action>". One that fails throws. */
export type EnvelopeActions = Map<string, (payload: unknown) => unknown>

/** What each function of `HANDLER_GROUPS` gets: the services, and the operations of `app:request` to add to. */
export interface Doors extends Services {
  actions: EnvelopeActions
}

type Arguments<C extends RequestChannel> = Parameters<Requests[C]>
type Run<C extends RequestChannel> = (
  ...args: Arguments<C>
) => ReturnType<Requests[C]> | Promise<Awaited<ReturnType<Requests[C]>>>

interface Operation<C extends RequestChannel> {
  run: Run<C>
  /** Reads the arguments from the payload of `app:request`. Undefined refuses the request. */
  readArguments?: (payload: unknown) => Arguments<C> | undefined
  /** Runs in the place of `run` when the request came on `app:request`. */
  runInEnvelope?: (...args: Arguments<C>) => unknown
}

/**
 * Makes each operation available twice: on the channel of its name, and on `app:request`, which pages use first.
 * `onChannel` is called for every request on an operation's own channel.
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

/** Reads the arguments of an operation from a payload that lists or names them. */
export function argumentsOf(payload: unknown, ...names: string[]): unknown[] {
  if (Array.isArray(payload)) return payload
  if (typeof payload !== 'object' || !payload) return []
  return names.map(name => (payload as Record<string, unknown>)[name])
}

/** Reads the only argument of an operation from a payload that is the argument or names it. */
export function argumentOf(payload: unknown, name: string): unknown {
  return typeof payload === 'object' ? argumentsOf(payload, name)[0] : payload
}

export const isFilled = (value: unknown): value is string => typeof value === 'string' && value !== ''
