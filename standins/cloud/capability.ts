import type { IncomingHttpHeaders, ServerResponse } from 'node:http'
import type { WebSocket } from 'ws'
import type { Account } from './accounts'
import type { CloudState } from './capabilities'
import type { Control, Fault } from './control'

/** Where the meeting service's addresses begin. */
export const MEETING_SERVICE = '/halvik-fennaro/api'

/** One request, and what the cloud knows at that moment. */
export interface Call {
  state: CloudState
  headers: IncomingHttpHeaders
  /** The account whose token the request carries. */
  account: Account | undefined
  /** Named parts of the path, decoded. */
  path: Record<string, string>
  query: URLSearchParams
  /** The operation's parameters, or the request's JSON body. */
  params: Record<string, unknown>
  /** The request's raw body, for forms with files, which aren't JSON. */
  body: Buffer<ArrayBuffer>
  /** What shall go wrong with this request, for handlers that must take care of it themselves. */
  fault: Fault
  /** This server's address, as the caller reached it. */
  origin: string
}

/** Returns the operation's result, or throws a `Refusal`. */
type Handler = (call: Call) => unknown

/**
 * All that the cloud can do about one subject, such as accounts. To add one, list it in `capabilities` and give it
 * a part of `CloudState`.
 */
export interface Capability {
  /** Operations that arrive in the gateway's envelope, by service and path: "userservice/user/info". */
  operations?: Record<string, Handler>
  /** The meeting service, by method and path below its prefix; ":name" stands for one part of the path. */
  meetingService?: Record<string, Handler>
  /** Everything that isn't JSON: pages, pictures, recordings, event streams. */
  content?: Record<string, (call: Call, response: ServerResponse) => void | Promise<void>>
  /** WebSockets, by path. */
  sockets?: Record<string, (call: Call, socket: WebSocket, control: Control) => void>
}

/** Thrown to refuse a request with a business code. The server puts the code where the caller looks for it. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

/** WebSocket's code for a refused connection. The reason that goes with it has at most 123 bytes. */
const POLICY_VIOLATION = 1008

export const refuseSocket = (socket: WebSocket, code: number, message: string) =>
  socket.close(POLICY_VIOLATION, JSON.stringify({ code, message }))

/** The meeting service's code for a token it doesn't accept. */
const SESSION_EXPIRED = 2001

/** The meeting service's answer to a refused request, which comes with HTTP 200. Any other error is thrown on. */
export function refused(error: unknown) {
  if (!(error instanceof Refusal)) throw error
  const code = error.code === NOT_SIGNED_IN ? SESSION_EXPIRED : error.code
  return { code, message: error.message, data: null }
}

/** The gateway's code for a request without a valid token. The meeting service has its own, `SESSION_EXPIRED`. */
export const NOT_SIGNED_IN = 401

export function signedIn({ account }: Call): Account {
  if (!account) throw new Refusal(NOT_SIGNED_IN, 'Not signed in')
  return account
}

export const text = (value: unknown): string => (typeof value === 'string' ? value : '')
