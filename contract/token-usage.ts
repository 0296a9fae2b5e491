/** One call of a model, as the agent runtime has noted it in a session's transcript. */
export interface TokenUsageEntry {
  /** ISO 8601, or whatever else stands in its place. */
  timestamp: string
  sessionId: string
  agentId: string
  model?: string
  provider?: string
  /** What the model wrote. */
  content?: string
  /** In its place where it wasn't asked for. */
  hasContent?: true
  /** The provider told no figures, or they can't be read: then all counts are 0. */
  usageStatus: 'available' | 'missing' | 'error'
  inputTokens: number
  outputTokens: number
  cacheReadTokens: number
  cacheWriteTokens: number
  totalTokens: number
  costUsd?: number
}
