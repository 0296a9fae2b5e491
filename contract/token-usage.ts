/** One call of a model, read from the transcript that the agent runtime keeps of a session. */
export interface TokenUsageEntry {
  /** ISO 8601, if the transcript has it so: other texts are passed on as they are. */
  timestamp: string
  sessionId: string
  agentId: string
  model?: string
  provider?: string
  /** The model's answer. */
  content?: string
  /** Tells that there is an answer, where `content` was not requested. */
  hasContent?: true
  /** "missing": the provider reported no counts. "error": they can't be read. In both cases all counts are 0. */
  usageStatus: 'available' | 'missing' | 'error'
  inputTokens: number
  outputTokens: number
  cacheReadTokens: number
  cacheWriteTokens: number
  totalTokens: number
  costUsd?: number
}
