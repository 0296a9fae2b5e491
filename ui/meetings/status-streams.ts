import { isCanceledOrHandledError, isHttpApiError } from '../base/cloud/http-api-error'
import { isNetworkFailure } from '../base/cloud/request-failures'
import { fieldsOf, text } from '../base/read-record'
import {
  openCloudEventStream,
  parseStreamPayload,
  type CloudEventStream,
  type EventMessage,
} from '../base/cloud/event-stream'
import { isOrdered } from './meeting-records'

const INTEL_STATUSES = ['PENDING', 'GENERATING', 'COMPLETED', 'FAILED', 'NOT_STARTED'] as const
/** How far the cloud is with a summary or a mind map. */
export type IntelStatus = (typeof INTEL_STATUSES)[number]

/** The cloud leaves out fields that it has no news of. */
export interface SummaryStatus {
  /** Stands for `summaryStatus` or `mindMapStatus` where that is missing. */
  status?: string
  summaryStatus?: string
  mindMapStatus?: string
  summaryContent?: string
  mindMapContent?: string
  errorMessage?: string
  languageCode?: string
}
export const readSummaryStatus = fieldsOf<SummaryStatus>({
  status: text,
  summaryStatus: text,
  mindMapStatus: text,
  summaryContent: text,
  mindMapContent: text,
  errorMessage: text,
  languageCode: text,
})

/** Being generated already, not there, transcription not ready: all three are shown as "not started". */
const NOT_STARTED_CODES = [6001, 6002, 6003]

export interface JobStatus {
  status?: string
}
export const readJobStatus = fieldsOf<JobStatus>({ status: text })

/**
 * The state of a transcript or a translation that the cloud is making or has made. After any other answer it can be
 * ordered, and also when the cloud refuses to tell: the question only keeps us from ordering twice.
 */
export async function stateIfOrdered(answer: Promise<JobStatus>): Promise<string | undefined> {
  try {
    const { status = '' } = await answer
    return isOrdered(status) ? status : undefined
  } catch (error) {
    // Without a network or a login an order would fail, too. A service that fails on the question may still take one.
    const isServiceFault = isHttpApiError(error) && error.httpStatus === 500
    if (isCanceledOrHandledError(error) || (isNetworkFailure(error) && !isServiceFault)) throw error
    return undefined
  }
}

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
    parseData: data =>
      readSummaryStatus(
        parseStreamPayload(data, code =>
          NOT_STARTED_CODES.includes(code) ? { status: 'NOT_STARTED' } : undefined,
        ),
      ) ?? {},
    onPayload: onStatus,
  })
}

export function subscribeAsrStatusStream({
  sessionId,
  onStatus,
  ...options
}: StatusStreamOptions<JobStatus>): CloudEventStream {
  return openCloudEventStream({
    ...options,
    path: `/halvik-fennaro/api/sessions/${encodeURIComponent(sessionId)}/asr-status/stream`,
    parseData: data => readJobStatus(parseStreamPayload(data)) ?? {},
    onPayload: onStatus,
  })
}

const normalize = (status: string | undefined): IntelStatus =>
  INTEL_STATUSES.find(known => known === status) ?? 'NOT_STARTED'

/** The status of the summary, of the mind map, or of both taken together. */
export function resolveIntelStatus(
  record: SummaryStatus,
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
