import { askUntilAnswered } from '../../base/cloud/ask-again'
import { isNetworkFailure } from '../../base/cloud/request-failures'
import { sessionSignal } from '../../base/cloud/session-token'
import { logRendererError } from '../../base/host/renderer-log'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { useMeetingDataStore } from '../meeting-data-store'
import { extractBizCode } from '../meeting-error-texts'
import { meetingService } from '../meeting-service'
import { stateIfOrdered } from '../status-streams'

/**
 * "Session has not ended": the cloud hasn't noticed the end yet, since the recording has ended with its kit or its
 * network, for example. "No recording available", "Recording upload incomplete": the cloud is still storing it.
 */
const TOO_EARLY = [7104, 7103, 4003]
/** As soon as the recording is stored, the cloud may begin by itself, and an order comes too late. */
const TOO_EARLY_PAUSE_MS = 1000
/** "Server is busy". */
const BUSY = 1004
/** Each makes some five minutes. The cloud waits for a recorder that it has lost before it ends the recording. */
const TRIES = { tooEarly: 300, withoutAnswer: 60 }

/** The language that the user has picked for what is said, unless the meeting was created in it. */
export function pickedSpokenLanguage({ sourceLang }: LiveMeeting): string | undefined {
  const { liveTranscriptAudioLanId: spoken } = useLiveMeetingStore.getState()
  return spoken === sourceLang ? undefined : spoken
}

/**
 * Orders the transcript of a recording that has just ended. Without an order the cloud makes it in the language that
 * the meeting was created in. An order after that would use up the one change of language that the cloud allows.
 */
export async function orderTranscript(id: string, language: string): Promise<void> {
  const signal = sessionSignal()
  const order = async () => {
    if (await stateIfOrdered(meetingService.queryAsrStatus(id, { signal }))) return
    await meetingService.getAsrContent(id, { lan: language, httpShowError: false })
    useMeetingDataStore.getState().markTranscriptOrdered(id, language)
  }
  const orderUntilAnswered = () =>
    askUntilAnswered(order, signal, {
      tries: TRIES.withoutAnswer,
      isLost: error => isNetworkFailure(error) || extractBizCode(error) === BUSY,
    })
  try {
    await askUntilAnswered(orderUntilAnswered, signal, {
      tries: TRIES.tooEarly,
      isLost: error => TOO_EARLY.some(code => code === extractBizCode(error)),
      longestPauseMs: TOO_EARLY_PAUSE_MS,
    })
  } catch (error) {
    // The user can still change the language on the meeting's page.
    if (!signal.aborted)
      logRendererError(`The transcript couldn't be ordered in "${language}"`, { id, error })
  }
}
