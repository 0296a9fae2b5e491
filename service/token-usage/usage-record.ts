import type { TokenUsageEntry } from '#contract/token-usage'
import { findObject, isJsonObject, ownValue, type JsonObject } from '../core/json-object'

type Usage = Pick<
  TokenUsageEntry,
  | 'usageStatus'
  | 'inputTokens'
  | 'outputTokens'
  | 'cacheReadTokens'
  | 'cacheWriteTokens'
  | 'totalTokens'
  | 'costUsd'
>

/** Providers name these figures differently. The first of the names that has a number counts. */
const KEYS = {
  input: [
    'input',
    'promptTokens',
    'prompt_tokens',
    'input_tokens',
    'inputTokenCount',
    'input_token_count',
    'promptTokenCount',
    'prompt_token_count',
  ],
  output: [
    'output',
    'completionTokens',
    'completion_tokens',
    'output_tokens',
    'outputTokenCount',
    'output_token_count',
    'completionTokenCount',
    'completion_token_count',
  ],
  cacheRead: [
    'cacheRead',
    'cache_read',
    'cacheReadTokens',
    'cache_read_tokens',
    'cacheReadTokenCount',
    'cache_read_token_count',
  ],
  cacheWrite: [
    'cacheWrite',
    'cache_write',
    'cacheWriteTokens',
    'cache_write_tokens',
    'cacheWriteTokenCount',
    'cache_write_token_count',
  ],
  total: ['total', 'totalTokens', 'total_tokens', 'totalTokenCount', 'total_token_count'],
}

/** The figures of one call, in whatever form its provider gave them. */
export function readUsage(usage: unknown): Usage {
  if (!isJsonObject(usage)) return { usageStatus: 'error', ...NOTHING }
  const count = (name: keyof typeof KEYS) => firstNumber(usage, KEYS[name])
  const [input, output, cacheRead, cacheWrite, total] = [
    count('input'),
    count('output'),
    count('cacheRead'),
    count('cacheWrite'),
    count('total'),
  ]
  const costUsd = numberOf(findObject(usage, 'cost')?.total)
  const found = [input, output, cacheRead, cacheWrite, total, costUsd]
  if (found.every(figure => figure === undefined)) return { usageStatus: 'missing', ...NOTHING }
  return {
    usageStatus: 'available',
    inputTokens: input ?? 0,
    outputTokens: output ?? 0,
    cacheReadTokens: cacheRead ?? 0,
    cacheWriteTokens: cacheWrite ?? 0,
    totalTokens: total ?? (input ?? 0) + (output ?? 0) + (cacheRead ?? 0) + (cacheWrite ?? 0),
    ...(costUsd !== undefined && { costUsd }),
  }
}

const NOTHING = { inputTokens: 0, outputTokens: 0, cacheReadTokens: 0, cacheWriteTokens: 0, totalTokens: 0 }

function firstNumber(usage: JsonObject, keys: readonly string[]): number | undefined {
  for (const key of keys) {
    const number = numberOf(ownValue(usage, key))
    if (number !== undefined) return number
  }
  return undefined
}

/** Some providers write numbers as text. */
function numberOf(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined
}
