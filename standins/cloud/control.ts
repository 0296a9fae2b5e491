import type { ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import type { CloudState } from './capabilities'
import { newGate } from './gate'
import { addOldMessages } from './workspace/conversations'

/** Something to go wrong with the next request that it matches. Without further words the request is answered as usual. */
export interface Fault {
  /** Part of the request's path or operation; any request when absent. */
  match?: string
  /** How many requests it hits; 1 when absent. */
  times?: number
  delayMs?: number
  /** It waits for this, too. Tests make it with `holdBack`. */
  until?: Promise<void>
  /** The connection ends without an answer. */
  cut?: boolean
  /** It ends when the request has been carried out. */
  answerLost?: boolean
  /** This HTTP status, with `body` or nothing in it. */
  httpStatus?: number
  body?: string
  /** The connection ends after so many bytes of a recording. */
  cutAfterBytes?: number
  /** A recording's range claims to be this one: "bytes 0-99/1000". */
  contentRange?: string
  /** What an error on a socket says about another attempt. */
  retryable?: boolean
  retryAfterMs?: number
  /** Business codes: the gateway's payload's, the meeting service's. */
  payloadStatus?: number
  code?: number
  message?: string
  /** The workspace answers without a run, when all is done. */
  withoutRun?: boolean
  /** What its assistant says to the question, or its error's text. */
  answer?: string
  /** The question ends in an error of this kind: "empty", "scope_too_large", "permission"… */
  errorKind?: string
  /** What a run's snapshot says of it: "interrupted". */
  status?: string
  /** A run's stream speaks the older protocol. */
  bareMessages?: boolean
}

export interface Control {
  /** False: nobody reaches the internet, this cloud included. */
  online: boolean
  /** One request in so many is lost, or its answer; 0 loses none. */
  losesEvery: number
  faults: Fault[]
  /** What was asked for since the last reset, the oldest first. */
  requests: string[]
  /** Open WebSockets and their paths. */
  sockets: Map<WebSocket, string>
  /** Answers that aren't complete yet: event streams, recordings. */
  answers: Set<ServerResponse>
}

export const freshControl = (): Control => ({
  online: true,
  losesEvery: 0,
  faults: [],
  requests: [],
  sockets: new Map(),
  answers: new Set(),
})

export function cutConnections({ sockets, answers }: Control): void {
  for (const socket of sockets.keys()) socket.terminate()
  for (const answer of answers) answer.destroy()
}

export function takeFault({ faults }: Pick<Control, 'faults'>, request: string): Fault {
  const fault = faults.find(({ match = '' }) => request.includes(match))
  if (!fault) return {}
  fault.times = (fault.times ?? 1) - 1
  if (fault.times <= 0) faults.splice(faults.indexOf(fault), 1)
  return fault
}

/** Keeps the next request that matches back until the answered function is called. */
export function holdBack({ faults }: Pick<Control, 'faults'>, fault: Fault): () => void {
  const { opened: until, open } = newGate()
  faults.push({ ...fault, until })
  return open
}

/** As long as the fault wants its request to wait. */
export async function waitFor({ delayMs, until }: Fault): Promise<void> {
  if (delayMs) await delay(delayMs, undefined, { ref: false })
  await until
}

/** What the latest request meets on a network that loses some. */
export function lossOf({ losesEvery, requests: { length } }: Control): Fault {
  if (losesEvery === 0 || length % losesEvery > 0) return {}
  return length % 2 > 0 ? { cut: true } : { answerLost: true }
}

type Steer = (control: Control, state: CloudState, body: Record<string, unknown>) => unknown

/**
 * How tests and the terminal steer the cloud, below "/control/":
 * `curl -d '{"online":false}' http://127.0.0.1:13220/control/online`
 */
export const controls: Record<string, Steer> = {
  'GET online': ({ online }) => ({ online }),
  'POST online'(control, _, { online }) {
    control.online = online !== false
    if (!control.online) cutConnections(control)
    return { online: control.online }
  },
  'POST losses': (control, _, { every }) => {
    control.losesEvery = Number(every) || 0
    return {}
  },
  'POST next': ({ faults }, _, fault) => ({ waiting: faults.push(fault) }),
  'GET requests': ({ requests }) => requests,
  /** How long transcriptions, translations and summaries take, and how many of the next ones fail. */
  'POST jobs': (_, { meetings }, { ms, failing }) => {
    if (typeof ms === 'number') meetings.jobMs = ms
    if (typeof failing === 'number') meetings.failingJobs = failing
    return {}
  },
  /** Says something on the open sockets whose path matches, or ends them. */
  'POST sockets'({ sockets }, _, { match, send }) {
    const matching = [...sockets].filter(([, path]) => path.includes(typeof match === 'string' ? match : ''))
    for (const [socket] of matching) {
      if (send) socket.send(JSON.stringify(send))
      else socket.terminate()
    }
    return { sockets: matching.length }
  },
  /** Offers an update of the application; `{}` takes the offer back. */
  'POST update': (_, { updates }, offer) => {
    updates.offer = typeof offer.version === 'string' ? { ...offer, version: offer.version } : null
    return {}
  },
  /** Puts so many old messages before the conversation that was used last. */
  'POST conversation': (_, { workspace }, { oldMessages }) => ({
    messages: addOldMessages(workspace, Number(oldMessages)),
  }),
  'GET mail': (_, { accounts }) => accounts.lastMail ?? null,
  'GET captcha': (_, { accounts }) => ({ code: accounts.lastCaptcha }),
}
