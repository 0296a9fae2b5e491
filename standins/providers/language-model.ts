import { Readable } from 'node:stream'
import { setTimeout as delay } from 'node:timers/promises'
import { answerTo } from '../runtime/agent'
import { isObject, text, type JsonObject } from '../runtime/capability'
import { Answer } from './capability'

/** As fast as the agent of the runtime's stand-in writes. */
const WORD_MS = 30

/** What agent runtimes put around a user's words: who asks, when and where, which task it is, and what else goes on. */
const SURROUNDINGS = [
  /<<<BEGIN_\w+>>>.*?<<<END_\w+>>>/gs,
  /^.*(?:Conversation info|metadata\)).*\n```json\n.*?\n```\n/gms,
  /^\[\w{3} \d{4}-\d\d-\d\d \d\d:\d\d [^\]]+\] /gm,
  /^\[cron:[^\]]+\] /gm,
  /\nCurrent time: .*$/gs,
  /\n\nRuntime: agent=.*$/gs,
]

/**
 * Answers as a language model behind OpenAI's chat completions. It says and does the same as the agent of the runtime's
 * stand-in, as far as whoever asks has the tools.
 */
export function complete(model: string, body: JsonObject): Answer | object {
  const message = answer(body)
  const finish = message.tool_calls ? 'tool_calls' : 'stop'
  const words = message.content?.match(/\S+\s*/g) ?? []
  const usage = {
    prompt_tokens: 12 * words.length,
    completion_tokens: words.length,
    total_tokens: 13 * words.length,
  }
  const base = { id: crypto.randomUUID(), created: Math.floor(Date.now() / 1000), model }
  if (!body.stream)
    return {
      ...base,
      object: 'chat.completion',
      choices: [{ index: 0, message, finish_reason: finish }],
      usage,
    }

  async function* pieces() {
    const piece = (fields: object) =>
      `data: ${JSON.stringify({ ...base, object: 'chat.completion.chunk', ...fields })}\n\n`
    const grown = (delta: object, reason: string | null = null) =>
      piece({ choices: [{ index: 0, delta, finish_reason: reason }] })
    if (message.tool_calls) yield grown(message)
    for (const content of words) {
      yield grown({ role: 'assistant', content })
      await delay(WORD_MS)
    }
    yield grown({}, finish)
    yield piece({ choices: [], usage })
    yield 'data: [DONE]\n\n'
  }
  return new Answer(200, { 'Content-Type': 'text/event-stream' }, Readable.from(pieces()))
}

interface Message {
  role: 'assistant'
  content: string | null
  tool_calls?: object[]
}

/** The next step after the user's last message: another tool, or what the tools so far have led to. */
function answer(body: JsonObject): Message {
  const messages = objects(body.messages)
  const asked = messages.findLastIndex(({ role, content }) => role === 'user' && wordsOf(content) !== '')
  const findings = messages.slice(asked).filter(({ role }) => role === 'tool')
  const tools = objects(body.tools).map(tool => isObject(tool.function) && tool.function.name)
  const system = messages.map(({ role, content }) => (role === 'user' ? '' : textOf(content))).join('\n')
  const [, workspace] = /working directory(?: is)?: (.+)/i.exec(system) ?? []

  const steps = answerTo(wordsOf(messages[asked]?.content), workspace)
  let step = steps.next()
  while (!step.done) {
    const { name, input } = step.value.call
    if (!tools.includes(name)) {
      step = steps.next(new Error(`I have no tool “${name}”`))
      continue
    }
    const finding = findings.shift()
    if (!finding) return callOf(name, input)
    step = steps.next({ text: textOf(finding.content) })
  }
  return { role: 'assistant', content: step.value }
}

function callOf(name: string, input: JsonObject): Message {
  const id = `call_${crypto.randomUUID().slice(0, 8)}`
  const call = { index: 0, id, type: 'function', function: { name, arguments: JSON.stringify(input) } }
  return { role: 'assistant', content: null, tool_calls: [call] }
}

const objects = (list: unknown): JsonObject[] => (Array.isArray(list) ? list : []).filter(isObject)

/** A message's content is a text, or a list of parts. */
const textOf = (content: unknown): string =>
  text(content) ||
  objects(content)
    .map(part => text(part.text))
    .join('\n')

const wordsOf = (content: unknown): string =>
  SURROUNDINGS.reduce((words, surrounding) => words.replace(surrounding, ''), textOf(content)).trim()
