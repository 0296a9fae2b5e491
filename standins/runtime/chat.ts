import { setTimeout as delay } from 'node:timers/promises'
import { errorText } from '#contract/error-text'
import { answerTo, type Finding, type ToolCall } from './agent'
import { text, type Capability, type Gateway, type JsonObject } from './capability'
import { readMoods } from './moods'
import { beginWithOldTalks } from './old-talks'
import { addAnswer, addMessage, hasSessions, listSessions, readMessages, wordsOf } from './sessions'

const TOOL_MS = 300

interface Run {
  runId: string
  sessionKey: string
}

/** Ends the answer that is being written, by the key of its session. */
const underWay = new Map<string, AbortController>()
/** The latest answer of each session. The next one begins when it is complete. */
const lastTurns = new Map<string, Promise<void>>()

export const chat: Capability = {
  methods: {
    'sessions.list': () => ({ sessions: listSessions() }),
    'chat.history': ({ sessionKey, limit }) => ({
      sessionKey,
      messages: readMessages(text(sessionKey)).slice(-Number(limit ?? 200)),
      thinkingLevel: 'low',
    }),
    'chat.send'({ sessionKey, message, idempotencyKey }, gateway) {
      if (!text(sessionKey)) throw new Error('invalid chat.send params: sessionKey is missing')
      if (!text(message).trim()) throw new Error('message or attachment required')
      const run = { runId: text(idempotencyKey) || crypto.randomUUID(), sessionKey: text(sessionKey) }
      const now = new Date()
      const stamp = `${now.toUTCString().slice(0, 3)} ${now.toISOString().slice(0, 16).replace('T', ' ')} UTC`
      addMessage(run.sessionKey, { role: 'user', content: `[${stamp}] ${text(message)}` })
      const turn = async () => {
        const end = new AbortController()
        underWay.set(run.sessionKey, end)
        await answer(gateway, run, text(message), end.signal)
        underWay.delete(run.sessionKey)
      }
      lastTurns.set(run.sessionKey, (lastTurns.get(run.sessionKey) ?? Promise.resolve()).then(turn))
      return { runId: run.runId, status: 'started' }
    },
    'chat.abort'({ sessionKey }) {
      const end = underWay.get(text(sessionKey))
      end?.abort()
      return { ok: true, aborted: end !== undefined }
    },
  },
  begin() {
    if (!hasSessions()) beginWithOldTalks()
  },
}

async function answer(gateway: Gateway, run: Run, message: string, signal: AbortSignal): Promise<void> {
  const { agent: mood, wordMs } = readMoods()
  if (mood === 'silent') return
  let seq = 0
  const tell = (state: string, told: JsonObject = {}) =>
    gateway.emit('chat', { ...run, seq: seq++, state, ...told })
  const tellPhase = (phase: string) =>
    gateway.emit('agent', { ...run, seq: seq++, stream: 'lifecycle', data: { phase } })

  /** Sends a message that grows word by word, as a model writes it. */
  const say = async (content: JsonObject[], stopReason: string) => {
    const half = countWords(content) / 2
    let shown: JsonObject[] = []
    try {
      for await (shown of growing(content, wordMs, signal)) {
        tell('delta', { message: { role: 'assistant', content: shown, timestamp: Date.now() } })
        if (countWords(shown) < half) continue
        if (mood === 'fails') throw new Error('429 You exceeded your current quota')
        if (mood === 'dies') process.exit(1)
      }
    } finally {
      if (signal.aborted && shown.length > 0) addAnswer(run.sessionKey, shown, 'aborted')
    }
    addAnswer(run.sessionKey, mood === 'rewords' ? reworded(content) : content, stopReason)
    if (mood !== 'trailsOff')
      tell('final', { message: { role: 'assistant', content, stopReason, timestamp: Date.now() } })
  }

  tellPhase('started')
  tell('started')
  try {
    const steps = answerTo(message)
    let step = steps.next()
    while (!step.done) {
      const { thinking, call } = step.value
      const id = `call_${crypto.randomUUID().slice(0, 8)}`
      await say(
        [
          { type: 'thinking', thinking },
          { type: 'toolCall', id, name: call.name, arguments: call.input },
        ],
        'toolUse',
      )
      await delay(TOOL_MS, undefined, { signal })
      const finding = use(call)
      const result = resultOf(id, call, finding)
      addMessage(run.sessionKey, result)
      tell('final', { message: { ...result, timestamp: Date.now() } })
      step = steps.next(finding)
    }
    await say([{ type: 'text', text: step.value }], 'stop')
    if (mood !== 'trailsOff') tellPhase('end')
  } catch (error) {
    if (signal.aborted) tell('aborted')
    else tell('error', { errorMessage: errorText(error) })
  }
}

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

const reworded = (content: JsonObject[]) =>
  content.map(block =>
    block.type === 'text' ? { ...block, text: `In other words: ${text(block.text)}` } : block,
  )

const countWords = (content: JsonObject[]) =>
  content.reduce((count, block) => count + wordsOf(block).length, 0)

/** The content as it grows word by word. A tool's call comes in one piece. */
async function* growing(
  content: JsonObject[],
  wordMs: number,
  signal: AbortSignal,
): AsyncGenerator<JsonObject[]> {
  for (const [place, block] of content.entries()) {
    const before = content.slice(0, place)
    const field = text(block.text) ? 'text' : 'thinking'
    let written = ''
    for (const word of wordsOf(block)) {
      await delay(wordMs, undefined, { signal })
      written += word
      yield [...before, { ...block, [field]: written }]
    }
    if (!written) yield [...before, block]
  }
}
