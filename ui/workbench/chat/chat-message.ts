import { isRecord, listOf, text, type Read } from '../../base/read-record'
import { readRuntimeTime } from './runtime-time'
import { wordsOfTask } from './task-words'
import { readToolResult, type ToolResult, type ToolState } from './tool-status'

/** A file that belongs to a message: the user has sent it, the text names it, or a tool has found it. */
export interface AttachedFile {
  fileName: string
  mimeType: string
  /** Bytes; 0 while unknown. */
  fileSize: number
  /** A small picture of the file, as a data URL. */
  preview?: string
  filePath?: string
}

export interface ToolCall {
  type: 'toolCall'
  id: string
  name: string
  input: unknown
  /** How the tool has ended; missing while that isn't known. */
  status?: ToolState
}

export type Block =
  | { type: 'text'; text: string }
  | { type: 'thinking'; thinking: string }
  | { type: 'image'; mimeType: string; data: string }
  | { type: 'toolResult'; result: ToolResult }
  | ToolCall

/** A message of the runtime, in the same form whatever way its model's provider writes it. */
export interface ChatMessage {
  role: 'user' | 'assistant' | 'system' | 'toolResult'
  content: Block[]
  /** Milliseconds; 0 when it isn't known. */
  timestamp: number
  /** The runtime's own id; not every message has one. */
  id?: string
  /** Only a message of role "toolResult" has it: a tool's answer comes as a message of its own. */
  toolResult?: ToolResult
  _attachedFiles?: AttachedFile[]
  /** Tells the messages of a talk apart. The message keeps it when it is replaced by its copy from the runtime's record. */
  key: string
  /** The runtime's record may lack this message: a question that is on its way, or an answer that broke off. */
  unstored?: true
  /** The run whose answer broke off here. */
  partOf?: string
  /** A scheduled task asks here, in words that its user has written once. */
  ofTask?: true
  /**
   * The user has stopped the answer. "copy": the gateway has written down all that the agent had said by then. Some agents
   * leave a record of their own, too.
   */
  stopped?: 'record' | 'copy'
}

type Fields = Record<string, unknown>

let messagesRead = 0

export const readMessage: Read<ChatMessage> = value => {
  if (!isRecord(value)) return undefined
  const written = readContent(value.content ?? value.text)
  const asked = wordsOfTask(value, messageText(written))
  // The runtime may let the agent itself say it.
  const role = asked === undefined ? readRole(value) : 'user'
  const content: Block[] = asked === undefined ? written : [{ type: 'text', text: asked }]
  const hasCalls = content.some(({ type }) => type === 'toolCall')
  return {
    role,
    content: hasCalls ? content : [...content, ...readFunctionCalls(value.tool_calls ?? value.toolCalls)],
    timestamp: readRuntimeTime(value.timestamp),
    id: text(value.id),
    key: `read-${messagesRead++}`,
    ...(asked !== undefined && { ofTask: true }),
    ...(value.stopReason === 'aborted' && { stopped: 'record' }),
    ...(isRecord(value.openclawAbort) && { stopped: 'copy' }),
    ...(role === 'toolResult' && { toolResult: readToolResult(value, messageText(content)) }),
  }
}

export const readMessages = (value: unknown): ChatMessage[] => listOf(readMessage)(value) ?? []

function readRole(message: Fields): ChatMessage['role'] {
  const role = text(message.role)?.toLowerCase()
  if (role === 'toolresult' || role === 'tool_result') return 'toolResult'
  // The runtime itself may speak to the agent in the user's name, as after a restart.
  const isOfRuntime = isRecord(message.provenance) && message.provenance.kind === 'internal_system'
  if (role === 'user') return isOfRuntime ? 'system' : role
  return role === 'system' ? role : 'assistant'
}

function readContent(value: unknown): Block[] {
  if (typeof value === 'string') return [{ type: 'text', text: value }]
  return listOf(readBlock)(value) ?? []
}

const readBlock: Read<Block> = value => {
  if (!isRecord(value)) return undefined
  switch (value.type) {
    case 'text':
      return typeof value.text === 'string' ? { type: 'text', text: value.text } : undefined
    case 'thinking':
      return typeof value.thinking === 'string' ? { type: 'thinking', thinking: value.thinking } : undefined
    case 'image':
      return readImage(value)
    case 'tool_use':
    case 'toolCall':
      return readCall(value, text(value.id), value.input ?? value.arguments)
    case 'tool_result':
    case 'toolResult':
      return {
        type: 'toolResult',
        result: readToolResult(
          { ...value, toolCallId: value.id },
          messageText(readContent(value.content ?? value.text)),
        ),
      }
    default:
      return undefined
  }
}

/** Ignores pictures on the web: fetching one would tell its author that, when and where the talk is read. */
function readImage({ source, data, mimeType }: Fields): Block | undefined {
  const [bytes, type] = isRecord(source) ? [source.data, source.media_type] : [data, mimeType]
  return typeof bytes === 'string' && bytes
    ? { type: 'image', data: bytes, mimeType: text(type) ?? 'image/jpeg' }
    : undefined
}

const readCall = ({ name }: Fields, id: string | undefined, input: unknown): ToolCall | undefined =>
  typeof name === 'string' && name ? { type: 'toolCall', id: id ?? name, name, input } : undefined

/** Some providers write the calls of tools beside the message's content, not in it. */
const readFunctionCalls = (value: unknown): Block[] =>
  listOf<Block>(entry => {
    if (!isRecord(entry)) return undefined
    const call = isRecord(entry.function) ? entry.function : entry
    return readCall(call, text(entry.id), parsed(call.arguments) ?? call.input)
  })(value) ?? []

function parsed(value: unknown): unknown {
  if (typeof value !== 'string') return value
  try {
    return JSON.parse(value)
  } catch {
    return value
  }
}

/** A message's text as the runtime has stored it; `shownText` gives it as people read it. */
export const messageText = (content: readonly Block[]): string =>
  content
    .map(block => (block.type === 'text' ? block.text : ''))
    .filter(Boolean)
    .join('\n')

export const toolCallsOf = ({ content }: ChatMessage): ToolCall[] =>
  content.filter(block => block.type === 'toolCall')

/** Whether somebody says something in the talk itself, from which it may have its name. */
export const isQuestion = (message: ChatMessage | undefined): boolean =>
  message?.role === 'user' && !message.ofTask

/** Whether a message is meant for the runtime, not for people. */
export const isHiddenMessage = ({ role, content }: ChatMessage): boolean =>
  role === 'system' || (role === 'assistant' && /^(HEARTBEAT_OK|NO_REPLY)\s*$/.test(messageText(content)))

export const hasVisibleContent = ({ content }: ChatMessage): boolean =>
  content.some(
    block =>
      (block.type === 'text' && block.text.trim() !== '') ||
      (block.type === 'thinking' && block.thinking.trim() !== '') ||
      block.type === 'image',
  )
