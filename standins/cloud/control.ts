import type { ServerResponse } from 'node:http'
import { setTimeout as delay } from 'node:timers/promises'
import type { WebSocket } from 'ws'
import type { CloudState } from './capabilities'
import { newGate } from './gate'
import { addOldMessages } from './workspace/conversations'

/** What shall go wrong with the next request that matches. */
export interface Fault {
  /** Part of the request's path or operation; any request when absent. */
  match?: string
  /** How many requests it hits; 1 when absent. */
  times?: number
  delayMs?: number
  /** The request waits for this promise, too. Tests make it with `holdBack`. */
  until?: Promise<void>
  /** Called when the answer has been sent. */
  onSent?: () => void
  /** The connection ends without an answer. */
  cut?: boolean
  /** The request is carried out, but the connection ends before the answer arrives. */
  answerLost?: boolean
  /** The network layer sends the request again, since the first answer got lost: only the second one arrives. */
  sentTwice?: boolean
  /** The answer has this HTTP status, and `body` as its content. */
  httpStatus?: number
  body?: string
  /** The connection ends after so many bytes of a recording. */
  cutAfterBytes?: number
  /** A recording's range claims to be this one: "bytes 0-99/1000". */
  contentRange?: string
  /** What an error on a socket says about another attempt. */
  retryable?: boolean
  retryAfterMs?: number
  /** The business code in the gateway's payload. */
  payloadStatus?: number
  /** The meeting service's business code. */
  code?: number
  message?: string
  /** The workspace answers only when all is done, instead of starting a run that can be followed. */
  withoutRun?: boolean
  /** What the workspace's assistant answers to the question, or the text of its error. */
  answer?: string
  /** The question ends in an error of this kind: "empty", "scope_too_large", "permission"… */
  errorKind?: string
  /** The status in a run's snapshot: "interrupted". */
  status?: string
  /** A run's stream uses the older protocol: messages only, without events around them. */
  bareMessages?: boolean
}

export interface Control {
  /** False: nobody reaches the internet, this cloud included. */
  online: boolean
  /** One request in so many is lost, or its answer; 0 loses none. */
  losesEvery: number
  faults: Fault[]
  /** Names of the requests since the last reset, the oldest first. */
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

/** Keeps back the next request that matches, until the returned function is called. `sent`: its answer has left. */
export function holdBack(
  { faults }: Pick<Control, 'faults'>,
  fault: Fault,
): (() => void) & { sent: Promise<void> } {
  const { opened: until, open } = newGate()
  const { opened: sent, open: onSent } = newGate()
  faults.push({ ...fault, until, onSent })
  return Object.assign(open, { sent })
}

/** Waits as long as the fault keeps its request back. */
export async function waitFor({ delayMs, until, onSent }: Fault, response?: ServerResponse): Promise<void> {
  if (onSent) response?.once('close', onSent)
  if (delayMs) await delay(delayMs, undefined, { ref: false })
  await until
}

/** On a network that loses requests: whether the latest one is lost, or its answer. */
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
  /** Sends a message on the open sockets whose path matches; without a message, ends them. */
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
