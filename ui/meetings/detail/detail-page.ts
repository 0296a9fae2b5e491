import type { TFunction } from 'i18next'
import type { CloudJsonOptions } from '../../base/cloud/cloud-json'
import type { CloudEventStream } from '../../base/cloud/event-stream'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { isCanceledOrHandledError } from '../../base/cloud/http-api-error'
import { pause } from '../../base/pause'
import { untilNetworkReturns } from '../../base/cloud/network'
import { isNetworkFailure, toastNetworkError } from '../../base/cloud/request-failures'
import { sessionSignal } from '../../base/cloud/session-token'
import { getTranslator } from '../../base/i18n/i18n'
import { useMeetingDataStore } from '../meeting-data-store'
import type { IntelTab } from '../meeting-service'
import { stateIfOrdered, type JobStatus } from '../status-streams'
import type { DetailState, DetailView, IntelState } from './detail-state'

/** What a job can see and change of the page. */
export interface DetailPage {
  view: () => DetailView
  change: (patch: Partial<DetailState>) => void
  changeIntel: (tab: IntelTab, patch: Partial<IntelState>) => void
  /** Aborted as soon as another meeting is shown. From then on a job changes nothing and shows no message. */
  shown: () => AbortSignal
  /** Begins a load for the tab and ends the earlier one. The next load aborts the signal, as does another meeting. */
  nextLoad: (tab: IntelTab) => AbortSignal
}

interface Order {
  submit: () => Promise<unknown>
  askStatus: (options: CloudJsonOptions) => Promise<JobStatus>
}

/**
 * Orders a job in the picked language. When the order fails, the picker forgets the language, so that it can be
 * picked again. It is kept when the job had failed before: then there is a button "Retry", which needs it.
 * Answers false when the cloud runs or has done the job already, perhaps in another language.
 */
export async function order(
  { view, change }: DetailPage,
  tab: 'transcript' | 'translation',
  wanted: AbortSignal,
  { submit, askStatus }: Order,
): Promise<boolean> {
  const id = view().meeting?.id ?? ''
  const statusOf = () => view().meeting?.[`${tab}Status`]
  const forgetPick = () => change({ picked: { ...view().state.picked, [tab]: '' } })
  const before = statusOf()
  /** Whether the cloud runs or has done the job already. It allows a second order just once: none is wasted. */
  const isTaken = async (signal: AbortSignal) => {
    let isTold = false
    const ask = async () => {
      try {
        return await stateIfOrdered(askStatus({ signal, httpShowError: false }))
      } catch (error) {
        // The user needn't hear at each try that there is no network.
        if (!isTold && !isCanceledOrHandledError(error)) toastNetworkError()
        isTold = true
        throw error
      }
    }
    const state = await askUntilAnswered(ask, wanted)
    return state !== undefined && state !== before
  }
  try {
    // Another computer may have ordered it since the record was loaded. Whoever opens another meeting meanwhile still
    // wants the job done. Without a network the user is told, and the order waits as long as its meeting is shown.
    if (before !== 'COMPLETED' && (await isTaken(sessionSignal()))) {
      wanted.throwIfAborted()
      forgetPick()
      return false
    }
    await submit()
  } catch (error) {
    // The order may have arrived, and only its answer was lost.
    if (isNetworkFailure(error) && (await isTaken(wanted))) return true
    if (!wanted.aborted && statusOf() !== 'FAILED') forgetPick()
    throw error
  } finally {
    // The user may have come back to the meeting meanwhile, and sees a record from before the order.
    if (wanted.aborted) refresh(id).catch(() => undefined)
  }
  wanted.throwIfAborted()
  return true
}

/** How long a transcript, a translation or a summary is waited for. */
export const MEETING_STATUS_WAIT_LIMIT_MS = 300_000
/** The pause before the next stream, when one has ended without an answer. */
const STREAM_PAUSE_MS = 1000

/**
 * Listens to a status stream until `read` finds an answer in it. A stream that breaks off is opened again.
 * Answers undefined when `MEETING_STATUS_WAIT_LIMIT_MS` have passed.
 */
export async function awaitStatus<Payload, Answer>(
  subscribe: (options: { signal: AbortSignal; onStatus: (payload: Payload) => void }) => CloudEventStream,
  read: (payload: Payload) => Answer | undefined,
  wanted: AbortSignal,
): Promise<Answer | undefined> {
  const enough = new AbortController()
  const timer = setTimeout(() => enough.abort(), MEETING_STATUS_WAIT_LIMIT_MS)
  const signal = AbortSignal.any([wanted, enough.signal])
  let answer: Answer | undefined
  const onStatus = (payload: Payload) => {
    if (signal.aborted) return
    answer = read(payload)
    if (answer !== undefined) enough.abort()
  }
  try {
    while (!signal.aborted) {
      const listen = () =>
        subscribe({ signal: AbortSignal.any([signal, untilNetworkReturns()]), onStatus }).finished
      await askUntilAnswered(listen, signal)
      if (!signal.aborted) await pause(STREAM_PAUSE_MS, signal)
    }
  } catch (error) {
    if (!enough.signal.aborted) throw error
  } finally {
    clearTimeout(timer)
  }
  wanted.throwIfAborted()
  return answer
}

/** Loads the results of a finished job into the meeting's record, and tries again until the network allows it. */
export async function refreshMeeting(id: string, wanted: AbortSignal): Promise<void> {
  await askUntilAnswered(() => refresh(id, wanted), wanted)
}

const refresh = (id: string, signal?: AbortSignal) =>
  useMeetingDataStore.getState().refreshMeeting(id, { httpShowError: false, signal })

export const t: TFunction = getTranslator()
