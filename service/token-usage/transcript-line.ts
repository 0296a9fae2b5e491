import type { TokenUsageEntry } from '#contract/token-usage'
import { findObject, isJsonObject, parseJsonObject, type JsonObject } from '../core/json-object'
import { readUsage } from './usage-record'

type Reading = Omit<TokenUsageEntry, 'sessionId' | 'agentId' | 'hasContent'>

/** Reads the call of a model from a line of a transcript; undefined when the line tells of none. */
export function readTranscriptLine(line: string): Reading | undefined {
  const record = parseJsonObject(line)
  const message = findObject(record, 'message')
  const timestamp = timeOf(record?.timestamp)
  if (!message || !timestamp) return undefined

  const isTool = message.role === 'toolResult'
  if (!isTool && message.role !== 'assistant') return undefined
  // A tool that has asked a model itself notes the figures in `details`.
  const call = isTool ? findObject(message, 'details') : message
  if (!call || !('usage' in call)) return undefined

  const model = firstText(call.model, message.model, message.modelRef)
  const provider = firstText(call.provider, findObject(call, 'externalContent')?.provider, message.provider)
  const content = contentText(call.content) ?? contentText(message.content)
  return {
    timestamp,
    ...(model && { model }),
    ...(provider && { provider }),
    ...(content && { content }),
    ...readUsage(call.usage),
  }
}

function timeOf(value: unknown): string {
  const date = typeof value === 'number' && value ? new Date(value) : undefined
  if (date && !Number.isNaN(date.getTime())) return date.toISOString()
  return firstText(value) ?? ''
}

const firstText = (...values: unknown[]): string | undefined =>
  values.find((value): value is string => typeof value === 'string' && value !== '')

/** A message's content for people to read: the words of texts and thoughts, the JSON of anything else. */
function contentText(value: unknown): string | undefined {
  if (typeof value === 'string') return value.trim() || undefined
  if (Array.isArray(value)) {
    const parts = value.map(contentText).filter(part => part !== undefined)
    return parts.join('\n\n') || undefined
  }
  return isJsonObject(value) ? partText(value) : undefined
}

function partText(part: JsonObject): string | undefined {
  const { text, content, thinking } = part
  if (typeof text === 'string' && text.trim()) return text.trim()
  if (Array.isArray(content) || (typeof content === 'string' && content.trim())) return contentText(content)
  if (typeof thinking === 'string' && thinking) return thinking.trim() || undefined
  return JSON.stringify(part, null, 2)
}
