import { askUntilAnswered } from '../../base/cloud/ask-again'
import { SESSION_EXPIRED_CODE } from '../../base/cloud/http-api-error'
import { sessionSignal } from '../../base/cloud/session-token'
import { logRendererError } from '../../base/host/renderer-log'
import { pause } from '../../base/pause'
import { renewableSignal } from '../../base/renewable-signal'
import { normalizeAsrLanguageCode } from '../languages'
import { selectLiveSessionId, useLiveMeetingStore } from '../live-meeting-store'
import { selectActiveMeeting, SESSION_NOT_FOUND, useMeetingDataStore } from '../meeting-data-store'
import { extractBizCode, toastFailure } from '../meeting-error-texts'
import { isOrdered, isTranscriptStatusInFlight } from '../meeting-records'
import { meetingService } from '../meeting-service'
import { keepPickedLanguage, meetingsToOrder, pickedLanguages } from '../picked-languages'
import type { SessionDetail } from '../session-records'
import { stateIfOrdered } from '../status-streams'
import { exitAfter } from './window-close'

/** "No recording available": the cloud is still storing it, or there was no sound. */
const NO_RECORDING = 7103
/**
 * "Session has not ended": the cloud hasn't noticed the end yet, since the recording has ended with its kit or its
 * network, for example. "Recording upload incomplete": the cloud is still storing it.
 */
const TOO_EARLY = [7104, NO_RECORDING, 4003]
/** As soon as the recording is stored, the cloud may begin by itself, and an order has to wait until that is done. */
const TOO_EARLY_PAUSE_MS = 1000
/** "Internal error", "Server is busy", an expired login, or no code at all, as from a broken network. */
const NO_ANSWER = [1002, 1004, SESSION_EXPIRED_CODE, undefined]
/** Each makes some five minutes. The cloud waits for a recorder that it has lost before it ends the recording. */
const TRIES = { tooEarly: 300, withoutAnswer: 60 }
/** Between two looks at a transcript that the cloud makes by itself. */
const TRANSCRIBING_PAUSE_MS = 10_000

export const isTooEarly = (error: unknown): boolean => TOO_EARLY.some(code => code === extractBizCode(error))
const isUnanswered = (error: unknown) => NO_ANSWER.includes(extractBizCode(error))

/** Notes the language that the user has picked for the meeting under way. */
function noteLanguage(): void {
  const state = useLiveMeetingStore.getState()
  const { liveMeeting, liveTranscriptAudioLanId: spoken } = state
  const id = selectLiveSessionId(state)
  if (id) keepPickedLanguage(id, 'transcript', spoken === liveMeeting?.sourceLang ? '' : spoken)
}
// At once, since a page that crashes has no time for it. A language may be picked before the meeting has its id.
useLiveMeetingStore.subscribe((now, before) => {
  const isOther = selectLiveSessionId(now) !== selectLiveSessionId(before)
  if (isOther || now.liveTranscriptAudioLanId !== before.liveTranscriptAudioLanId) noteLanguage()
})

const latest = renewableSignal()

/**
 * Orders the transcripts of all recordings that have ended, now or in an earlier session, in the languages that the
 * user has picked during them. Each call takes the place of the one before.
 */
export function orderTranscripts(): void {
  const signal = AbortSignal.any([sessionSignal(), latest.renew()])
  noteLanguage() // nothing is noted until the cloud has told the user's id
  const liveId = selectLiveSessionId(useLiveMeetingStore.getState())
  const ended = meetingsToOrder().filter(id => id !== liveId)
  if (ended.length > 0) void exitAfter(Promise.all(ended.map(id => orderTranscript(id, signal))))
}

/**
 * Without an order the cloud makes the transcript in the language that the meeting was created in. An order after that
 * uses up the one change of language that the cloud allows.
 */
async function orderTranscript(id: string, signal: AbortSignal): Promise<void> {
  const order = async () => {
    const { status, record } = await findTranscript(id, signal)
    const { transcript: language } = pickedLanguages(id)
    if (!language) return // the meeting has been deleted meanwhile, or its user has ordered another language
    if (isOrdered(status) && !isReplaceable(record, language)) {
      // If only the answer to an order was lost, the meeting's page still shows the transcript that is being replaced.
      await useMeetingDataStore.getState().refreshMeeting(id, { signal, httpShowError: false })
      return keepPickedLanguage(id, 'transcript', '')
    }
    // Rejects only when it is no longer wanted.
    if (isTranscriptStatusInFlight(status)) return void orderLater(id, signal).catch(() => undefined)
    await meetingService.getAsrContent(id, { lan: language, httpShowError: false })
    useMeetingDataStore.getState().markTranscriptOrdered(id, language)
  }
  const orderUntilAnswered = () =>
    askUntilAnswered(order, signal, { tries: TRIES.withoutAnswer, isLost: isUnanswered })
  try {
    await askUntilAnswered(orderUntilAnswered, signal, {
      tries: TRIES.tooEarly,
      isLost: isTooEarly,
      longestPauseMs: TOO_EARLY_PAUSE_MS,
    })
  } catch (error) {
    if (signal.aborted) return
    logRendererError("The transcript couldn't be ordered in the picked language", { id, error })
    if (isUnanswered(error)) return // the next call goes on with it
    const isShown = selectActiveMeeting(useMeetingDataStore.getState())?.id === id
    // The meeting's page has named the picked language until now. While it is being deleted, nobody needs to know, and
    // of a recording without any sound it says so itself.
    const isKnown = [SESSION_NOT_FOUND, NO_RECORDING].some(code => code === extractBizCode(error))
    if (isShown && !isKnown) toastFailure('toastRetryAsrFailed', error)
    keepPickedLanguage(id, 'transcript', '')
  }
}

/**
 * Orders the transcript when the cloud has finished its own. After hours of recording that takes long: no exit waits for
 * it, and a lost network doesn't end it.
 */
async function orderLater(id: string, signal: AbortSignal): Promise<void> {
  const isTranscribing = async () => {
    const { asr } = await meetingService.queryMeetingDetail(id, { signal, httpShowError: false })
    return isTranscriptStatusInFlight(asr?.processStatus ?? '')
  }
  do await pause(TRANSCRIBING_PAUSE_MS, signal)
  while (await isTranscribing().catch(isUnanswered))
  await orderTranscript(id, signal)
}

/**
 * How far the transcript is, and the meeting's record. The cloud may refuse to tell the state of a job, even of one that
 * it did days ago, but the record has it. Both are asked at once: the cloud may begin meanwhile.
 */
async function findTranscript(id: string, signal: AbortSignal) {
  const [state, record] = await Promise.all([
    stateIfOrdered(meetingService.queryAsrStatus(id, { signal })),
    meetingService.queryMeetingDetail(id, { signal, httpShowError: false }),
  ])
  return { status: state ?? record.asr?.processStatus ?? 'NOT_STARTED', record }
}

/** Whether the cloud's transcript is in another language than the picked one, as far as is known, and can be changed. */
function isReplaceable(record: SessionDetail, picked: string): boolean {
  const language = normalizeAsrLanguageCode(record.languageCode || record.language || '')
  return language !== '' && language !== picked && !record.manualAsrTriggerCount
}
