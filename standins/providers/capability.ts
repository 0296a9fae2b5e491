import type { IncomingHttpHeaders } from 'node:http'
import type { Readable } from 'node:stream'
import type { ProvidersState } from './capabilities'

/** One request, and what the providers know at that moment. */
export interface Call {
  state: ProvidersState
  headers: IncomingHttpHeaders
  /** Named parts of the path, decoded. */
  path: Record<string, string>
  query: URLSearchParams
  /** The fields of the request's JSON or form. */
  body: Record<string, unknown>
  /** The address at which the providers were called: "http://127.0.0.1:13230". */
  origin: string
}

/** An answer that is no JSON, or one that is sent piece by piece. */
export class Answer {
  constructor(
    readonly status: number,
    readonly headers: Record<string, string>,
    readonly body: string | Buffer | Readable = '',
  ) {}
}

/**
 * The requests that one outside service answers, or several that do the same. What they remember stands in
 * `ProvidersState`. Each capability has a file of its own and a place in the list `capabilities`.
 */
export interface Capability {
  /**
   * Functions by method and path; ":name" stands for one part of the path. Each answers JSON or an `Answer`, or throws
   * a `Refusal`.
   */
  routes: Record<string, (call: Call) => unknown>
}

/** The service says no, with a status and a JSON body of its own. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly body: unknown,
  ) {
    super(`Refused with status ${status}`)
  }
}
