export type JsonObject = Record<string, unknown>

/** The running gateway, as a capability sees it. */
export interface Gateway {
  /** `openclaw.json` as the gateway last read it. */
  config: JsonObject
  /** Tells every client that is connected. */
  emit: (event: string, payload: unknown) => void
}

/** What the agent runtime can do in one matter. The file itself stands in the list of capabilities. */
export interface Capability {
  /** By the first word of the command line. Each gets the rest of it and answers the exit code. */
  commands?: Record<string, (args: string[]) => number | Promise<number>>
  /** Requests to the running gateway. Each answers the payload; what it throws is the refusal. */
  methods?: Record<string, (params: JsonObject, gateway: Gateway) => unknown>
  /** Called once, when the gateway is about to listen: for what goes on by itself. */
  begin?: (gateway: Gateway) => void
  /** Called when the gateway has read its changed configuration. */
  takeUpConfig?: (gateway: Gateway) => void
}

export const isObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const text = (value: unknown): string => (typeof value === 'string' ? value : '')
