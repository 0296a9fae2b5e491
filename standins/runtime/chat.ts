/*
 * Takes in chat messages, writes one answer at a time for each session, and tells clients how it
 * goes. `chat.send` records the question and returns at once, while the answer waits in a chain of
 * promises behind the earlier ones of its session. `answer` then runs the tool calls that
 * `answerTo` yields, hands each finding back to it, and sends the closing words one by one. The
 * maps are keyed by session: `lastTurns` keeps the order, and `underWay` lets `chat.abort` and
 * `endTurn` stop the turn that is running. The mood, read anew for each answer, decides where it
 * breaks off.
 */
import { setTimeout as delay } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { answerTo, type Finding, type ToolCall } from './agent'
import { text, type Capability, type Gateway, type JsonObject } from './capability'
import { askModel } from './credentials'
import { habits } from './habits'
import { readMoods } from './moods'
import { addAnswer, addMessage, agentOf, wordsOf } from './sessions'
import { openWorkspace } from './workspaces'

/**
 * Both the wait before a tool is used and the duration that its result reports.
 */
const TOOL_MS = 300

interface Run {
  runId: string
  sessionKey: string
}

/** Ends the answer that is being written, by the key of its session. */
const underWay = new Map<string, AbortController>()
/** The latest answer of each session. The next one begins when it is complete. */
const lastTurns = new Map<string, Promise<void>>()
/** The sessions in which an agent that hesitates has done so. */
const hesitated = new Set<string>()

/** Waits until a session has no answer under way. */
export const lastAnswer = (sessionKey: string): Promise<void> | undefined => lastTurns.get(sessionKey)

/** Stops the answer under way in a session, and waits until nothing more is written there. */
export async function endTurn(sessionKey: string): Promise<void> {
  underWay.get(sessionKey)?.abort()
  // This promise is the tail of the session's chain, so the wait also covers turns queued behind
  // the stopped one.
  await lastTurns.get(sessionKey)
}

export const chat: Capability = {
  methods: {
    'chat.send'({ sessionKey, message, idempotencyKey }, gateway) {
      if (!text(sessionKey)) throw new Error('invalid chat.send params: sessionKey is missing')
      if (!text(message).trim()) throw new Error('message or attachment required')
      const run = { runId: text(idempotencyKey) || crypto.randomUUID(), sessionKey: text(sessionKey) }
      if (!openWorkspace(gateway.config, agentOf(run.sessionKey))) {
        // Put off so that the caller has the run id before the event about that run arrives.
        setImmediate(refuse, gateway, run)
        return { runId: run.runId, status: 'started' }
      }
      const question = { role: 'user', content: text(message), idempotencyKey: `${run.runId}:user` }
      addMessage(run.sessionKey, question)
      tellMessage(gateway, run.sessionKey, question)
      const turn = async () => {
        // The controller exists only from the moment the turn begins, so an abort reaches the
        // running turn and not those still queued.
        const end = new AbortController()
        underWay.set(run.sessionKey, end)
        await answer(gateway, run, text(message), end.signal)
        underWay.delete(run.sessionKey)
      }
      // The new tail is stored before anything is awaited, so two messages sent in quick
      // succession still line up one behind the other.
      lastTurns.set(run.sessionKey, (lastTurns.get(run.sessionKey) ?? Promise.resolve()).then(turn))
      return { runId: run.runId, status: 'started' }
    },
    'chat.abort'({ sessionKey }) {
      const end = underWay.get(text(sessionKey))
      end?.abort()
      // `aborted` tells whether a turn was running; having none is no error.
      return { ok: true, aborted: end !== undefined }
    },
  },
}

/** Neither the question nor this answer is in the session's transcript. */
function refuse(gateway: Gateway, run: Run): void {
  const content = [{ type: 'text', text: '⚠️ This agent’s workspace is missing on the gateway host.' }]
  const message = { role: 'assistant', content, timestamp: Date.now() }
  gateway.emit('chat', { ...run, seq: 1, state: 'final', message })
}

/** Only those hear it who have asked for news of all sessions. */
const tellMessage = (gateway: Gateway, sessionKey: string, message: JsonObject) =>
  gateway.emit('session.message', { sessionKey, message })

async function answer(gateway: Gateway, run: Run, message: string, signal: AbortSignal): Promise<void> {
  const { agent: mood, wordMs } = readMoods()
  const { sessionKey } = run
  if (mood === 'silent') return
  // Chat and agent events draw from this one counter, so a client can put all events of the run in
  // order.
  let seq = 0
  const tell = (state: string, told: JsonObject = {}) =>
    gateway.emit('chat', { ...run, seq: seq++, state, ...told })
  const tellProgress = (stream: string, data: JsonObject) =>
    gateway.emit('agent', { ...run, seq: seq++, stream, data })
  // Only the first turn of a session ends here; the next one finds the key in the set and goes on.
  if (mood === 'hesitates' && !hesitated.has(sessionKey)) {
    hesitated.add(sessionKey)
    const errorMessage = 'Error: prepared model runtime plugin generation was superseded'
    addMessage(sessionKey, { role: 'custom', content: `This turn ended before a reply: ${errorMessage}` })
    return tell('error', { errorMessage })
  }

  const write = (content: JsonObject[], stopReason: string) => {
    addAnswer(sessionKey, content, stopReason)
    tellMessage(gateway, sessionKey, { role: 'assistant', content, stopReason })
  }
  let said = ''
  const saidNow = () => ({
    message: { role: 'assistant', content: [{ type: 'text', text: said }], timestamp: Date.now() },
  })

  tellProgress('lifecycle', { phase: 'start' })
  try {
    // Thrown inside the `try`, after the start was told, so that the client gets it as an `error`
    // event.
    if (!habits.areEarlier && sessionKey.includes(':cron:'))
      throw new Error('Worker turn session key does not match its placement')
    // Throws if the provider refuses the key or is still in its cooldown, which ends the run
    // before any step.
    await askModel(gateway.config, agentOf(run.sessionKey))
    const steps = answerTo(message)
    let step = steps.next()
    while (!step.done) {
      const { thinking, call } = step.value
      // The same id joins the call, its progress events and its result.
      const id = `call_${crypto.randomUUID().slice(0, 8)}`
      // When the signal fires, the delay rejects. That takes a stopped turn straight to the
      // `catch` below.
      await delay(wordMs, undefined, { signal })
      const calling = { type: 'toolCall', id, name: call.name, arguments: call.input }
      write([{ type: 'thinking', thinking }, calling], 'toolUse')
      const tool = { kind: 'tool', toolCallId: id, name: call.name }
      if (!habits.areEarlier) tellProgress('item', { ...tool, phase: 'start' })
      await delay(TOOL_MS, undefined, { signal })
      const finding = use(call)
      addMessage(sessionKey, resultOf(id, call, finding))
      if (!habits.areEarlier) tellProgress('item', { ...tool, phase: 'end' })
      // A failed tool comes back as an `Error` value and isn't thrown into the generator, which
      // can thus react to it.
      step = steps.next(finding)
    }
    const words = wordsOf({ text: step.value })
    for (const [place, word] of words.entries()) {
      await delay(wordMs, undefined, { signal })
      said += word
      // Each delta carries the whole text so far, not just the new word.
      tell('delta', saidNow())
      // Breaks come only past the middle: with four words, places 0 and 1 go on, and the break
      // follows the third delta. An answer of a single word never gets there, as 0 is less than
      // 0.5.
      if (place < words.length / 2) continue
      if (mood === 'fails') throw new Error('429 You exceeded your current quota')
      if (mood === 'dies') process.exit(1)
    }
    // For `rewords` the transcript differs from what was streamed, while the `final` event below
    // still carries the streamed text.
    write([{ type: 'text', text: mood === 'rewords' ? `In other words: ${said}` : said }], 'stop')
    // The transcript is complete by now, but the client hears neither the end nor a final state.
    if (mood === 'trailsOff') return
    tellProgress('lifecycle', { phase: 'end' })
    tell('final', saidNow())
  } catch (error) {
    // The signal decides, not the kind of error: whatever was caught after a stop is told as
    // `aborted`.
    if (!signal.aborted) return tell('error', { errorMessage: errorText(error) })
    if (said) keepStopped(run, said)
    tell('aborted')
  }
}

/** The gateway writes down what a stopped agent has said. Earlier ones do so, too, and their agents as well. */
function keepStopped({ runId, sessionKey }: Run, said: string): void {
  const content = [{ type: 'text', text: said }]
  const openclawAbort = { aborted: true, origin: 'rpc', runId }
  addMessage(sessionKey, { role: 'assistant', content, stopReason: 'stop', openclawAbort })
  if (habits.areEarlier) addAnswer(sessionKey, content, 'aborted')
}

/**
 * Turns whatever a tool throws into a returned `Error`, so that `resultOf` can record the failure
 * and the turn continues.
 */
export function use({ run }: ToolCall): Finding | Error {
  try {
    return run()
  } catch (error) {
    return error instanceof Error ? error : new Error(errorText(error))
  }
}

function resultOf(toolCallId: string, { name }: ToolCall, finding: Finding | Error): JsonObject {
  const isError = finding instanceof Error
  const content: JsonObject[] = [{ type: 'text', text: isError ? finding.message : finding.text }]
  if (!isError && finding.picture)
    content.push({ type: 'image', data: finding.picture.toString('base64'), mimeType: 'image/png' })
  const details = { status: isError ? 'error' : 'completed', durationMs: TOOL_MS }
  return { role: 'toolResult', toolCallId, toolName: name, content, details, isError }
}
