import type { TFunction } from 'i18next'
import type { CloudEventStream } from '../../shell/cloud/event-stream'
import { getTranslator } from '../../shell/i18n/i18n'
import { useMeetingDataStore } from '../meeting-data-store'
import type { IntelTab } from '../meeting-service'
import type { DetailState, DetailView, IntelState } from './detail-state'

/** The page as a job sees it. */
export interface DetailPage {
  view: () => DetailView
  change: (patch: Partial<DetailState>) => void
  changeIntel: (tab: IntelTab, patch: Partial<IntelState>) => void
  /** Aborted as soon as another meeting is shown. From then on a job touches nothing and says nothing. */
  shown: () => AbortSignal
  /** Ends the tab's earlier load. Aborted by the next one, or when another meeting is shown. */
  nextLoad: (tab: IntelTab) => AbortSignal
}

/**
 * Orders a job in the picked language. When that fails the picker forgets it: it would say nothing if the same one
 * were picked again. Beside a job that has failed there is "Retry", which needs the language.
 */
export async function order(
  { view, change }: DetailPage,
  tab: 'transcript' | 'translation',
  wanted: AbortSignal,
  submit: Promise<unknown>,
): Promise<void> {
  try {
    await submit
  } catch (error) {
    const { meeting, state } = view()
    if (!wanted.aborted && meeting?.[`${tab}Status`] !== 'FAILED')
      change({ picked: { ...state.picked, [tab]: '' } })
    throw error
  }
  wanted.throwIfAborted()
}

/** How long a transcript, a translation or a summary is waited for. */
export const MEETING_STATUS_WAIT_LIMIT_MS = 300_000

/**
 * Listens to a status stream until `read` finds an answer in it. Nothing when the stream ends without one,
 * or when it takes too long.
 */
export async function awaitStatus<Payload, Answer>(
  subscribe: (options: { signal: AbortSignal; onStatus: (payload: Payload) => void }) => CloudEventStream,
  read: (payload: Payload) => Answer | undefined,
  wanted: AbortSignal,
): Promise<Answer | undefined> {
  const enough = new AbortController()
  const timer = setTimeout(() => enough.abort(), MEETING_STATUS_WAIT_LIMIT_MS)
  let answer: Answer | undefined
  const onStatus = (payload: Payload) => {
    if (wanted.aborted || enough.signal.aborted) return
    answer = read(payload)
    if (answer !== undefined) enough.abort()
  }
  try {
    await subscribe({ signal: AbortSignal.any([wanted, enough.signal]), onStatus }).finished
  } finally {
    clearTimeout(timer)
  }
  wanted.throwIfAborted()
  return answer
}

/** Only while the meeting is shown: loading a meeting selects it. */
export async function reloadShownMeeting(wanted: AbortSignal, options?: { silent: boolean }): Promise<void> {
  wanted.throwIfAborted()
  const { activeMeeting, loadMeetingDetail } = useMeetingDataStore.getState()
  if (activeMeeting) await loadMeetingDetail(activeMeeting, options)
  wanted.throwIfAborted()
}

export const t: TFunction = getTranslator()
