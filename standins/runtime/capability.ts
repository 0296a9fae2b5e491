export type JsonObject = Record<string, unknown>

/** The running gateway, as a capability sees it. */
export interface Gateway {
  /** `openclaw.json` as the gateway last read it. */
  config: JsonObject
  /** Tells every client that is connected. */
  emit: (event: string, payload: unknown) => void
}

/** One subject that the agent runtime knows how to handle. Each has a file, which `capabilities.ts` lists. */
export interface Capability {
  /** Commands of the terminal, by their first word or two. Each gets the words after them and returns the exit code. */
  commands?: Record<string, (args: string[]) => number | Promise<number>>
  /** Requests to the running gateway. Each returns the content of the answer, or throws the reason for a refusal. */
  methods?: Record<string, (params: JsonObject, gateway: Gateway) => unknown>
  /** Called once, when the gateway is about to listen. Starts what happens without a request. */
  begin?: (gateway: Gateway) => void
  /** Called when the gateway has read its changed configuration. */
  takeUpConfig?: (gateway: Gateway) => void
}

/** Something that keeps the gateway from starting. */
export interface Fault {
  /** In the runtime's words. */
  words: string
  /** What the doctor does about it, in the document that was checked. Without this it is of no help. */
  mend?: () => void
}

/** Looks over one matter in `openclaw.json`, and in the files that belong to it. `configuration-checks.ts` lists all. */
export type ConfigurationCheck = (config: JsonObject) => Fault[]

export const isObject = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

export const text = (value: unknown): string => (typeof value === 'string' ? value : '')
