import {
  openCloudEventStream,
  parseStreamPayload,
  type CloudEventStream,
  type EventMessage,
} from './event-stream'

const INTEL_STATUSES = ['PENDING', 'GENERATING', 'COMPLETED', 'FAILED', 'NOT_STARTED'] as const
/** How far the cloud is with a summary or a mind map. */
export type IntelStatus = (typeof INTEL_STATUSES)[number]

export interface SummaryStatus {
  id: number
  sessionId: string
  status: string
  summaryStatus: string
  mindMapStatus: string
  summaryContent: string
  mindMapContent: string
  errorMessage: string
  startTime: string
  completeTime: string
  languageCode: string
  llmProvider: string
  modelName: string
  tokensUsed: number | null
}

/** Being generated already, not there, transcription not ready: for the reader all three are "not started". */
const NOT_STARTED_CODES = [6001, 6002, 6003]

export const notStartedSummary = (sessionId: unknown): SummaryStatus => ({
  id: 0,
  sessionId: typeof sessionId === 'string' ? sessionId : '',
  status: 'NOT_STARTED',
  summaryStatus: 'NOT_STARTED',
  mindMapStatus: 'NOT_STARTED',
  summaryContent: '',
  mindMapContent: '',
  errorMessage: '',
  startTime: '',
  completeTime: '',
  languageCode: '',
  llmProvider: '',
  modelName: '',
  tokensUsed: null,
})

interface StatusStreamOptions<T> {
  sessionId: string
  signal?: AbortSignal
  onStatus: (status: T) => void
  onRawMessage?: (message: EventMessage) => void
  onError?: (error: unknown) => void
  onClose?: () => void
}

export function subscribeMeetingSummaryStatusStream({
  sessionId,
  languageCode,
  onStatus,
  ...options
}: StatusStreamOptions<SummaryStatus> & { languageCode?: string }): CloudEventStream {
  const query = languageCode ? `?languageCode=${encodeURIComponent(languageCode)}` : ''
  return openCloudEventStream({
    ...options,
    path: `/halvik-fennaro/api/meeting-summary/${encodeURIComponent(sessionId)}/stream${query}`,
    parseData: text =>
      parseStreamPayload<SummaryStatus>(text, (code, reply) =>
        NOT_STARTED_CODES.includes(code) ? notStartedSummary(reply.sessionId) : undefined,
      ),
    onPayload: onStatus,
  })
}

export function subscribeAsrStatusStream<T = unknown>({
  sessionId,
  onStatus,
  ...options
}: StatusStreamOptions<T>): CloudEventStream {
  return openCloudEventStream({
    ...options,
    path: `/halvik-fennaro/api/sessions/${encodeURIComponent(sessionId)}/asr-status/stream`,
    parseData: text => parseStreamPayload<T>(text),
    onPayload: onStatus,
  })
}

const normalize = (status: string | undefined): IntelStatus =>
  INTEL_STATUSES.find(known => known === status) ?? 'NOT_STARTED'

/** The status of the summary, of the mind map, or of both taken together. */
export function resolveIntelStatus(
  record: Partial<Pick<SummaryStatus, 'status' | 'summaryStatus' | 'mindMapStatus'>>,
  target: 'summary' | 'mindmap' | 'both' = 'summary',
): IntelStatus {
  const summary = normalize(record.summaryStatus ?? record.status)
  const mindMap = normalize(record.mindMapStatus ?? record.status)
  if (target === 'summary') return summary
  if (target === 'mindmap') return mindMap
  const either = (...statuses: IntelStatus[]) => statuses.includes(summary) || statuses.includes(mindMap)
  if (either('GENERATING', 'PENDING')) return 'GENERATING'
  if (either('FAILED')) return 'FAILED'
  return either('NOT_STARTED') ? 'NOT_STARTED' : 'COMPLETED'
}
