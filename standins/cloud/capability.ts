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
  /** Whose token the request carries. */
  account: Account | undefined
  /** Named parts of the path, decoded. */
  path: Record<string, string>
  query: URLSearchParams
  /** The operation's parameters, or the request's JSON body. */
  params: Record<string, unknown>
  /** As it came: a form with files isn't JSON. */
  body: Buffer<ArrayBuffer>
  /** What is to go wrong, for those who send more than one JSON record. */
  fault: Fault
  /** This server as the caller reached it. */
  origin: string
}

/** Answers the operation's result, or throws a `Refusal`. */
type Handler = (call: Call) => unknown

/**
 * What the cloud can do in one matter. Its part of the state stands in `CloudState`,
 * the file itself in the list of capabilities.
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

/** The cloud says no: with a business code, in the place where the caller looks for it. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

/** WebSocket's code for "you may not". The reason, at most 123 bytes, tells why. */
const POLICY_VIOLATION = 1008

export const refuseSocket = (socket: WebSocket, code: number, message: string) =>
  socket.close(POLICY_VIOLATION, JSON.stringify({ code, message }))

/** The meeting service's code for a token it doesn't accept. */
const SESSION_EXPIRED = 2001

/** How the meeting service reports a refusal: with HTTP 200, whatever was asked for. Other errors are ours. */
export function refused(error: unknown) {
  if (!(error instanceof Refusal)) throw error
  const code = error.code === NOT_SIGNED_IN ? SESSION_EXPIRED : error.code
  return { code, message: error.message, data: null }
}

/** 401 for the gateway; the meeting service has a code of its own for it. */
export const NOT_SIGNED_IN = 401

export function signedIn({ account }: Call): Account {
  if (!account) throw new Refusal(NOT_SIGNED_IN, 'Not signed in')
  return account
}

export const text = (value: unknown): string => (typeof value === 'string' ? value : '')
