import { create } from 'zustand'
import type { StoreDevice } from '../../base/cloud/device-store'
import type { LiveMeeting } from '../live-meeting-store'

/** The dialogs of the meeting session, and what the user answers in each. */
export interface MeetingQuestions {
  microphoneConsent: true
  /** The kit that was plugged in. */
  connectDevice: StoreDevice
  storageFull: true
  newMeeting: never
}

interface Details {
  /** What the dialog "newMeeting" does with the meeting that was set up. */
  orderMeeting?: (meeting: LiveMeeting) => Promise<void>
}

interface QuestionState extends Details {
  open: keyof MeetingQuestions | undefined
  /** Closes the dialog. Without a value the question remains unanswered. */
  answer: (value?: unknown) => void
}

const closed: QuestionState = { open: undefined, answer: () => {}, orderMeeting: undefined }
export const useMeetingQuestions = create<QuestionState>()(() => closed)

/** Opens a dialog in place of an open one. Answers undefined when it is closed without an answer. */
export function askMeetingQuestion<Q extends keyof MeetingQuestions>(
  question: Q,
  details?: Details,
): Promise<MeetingQuestions[Q] | undefined> {
  closeMeetingQuestion()
  return new Promise(resolve => {
    const answer = (value?: unknown) => {
      useMeetingQuestions.setState(closed)
      resolve(value as MeetingQuestions[Q] | undefined)
    }
    useMeetingQuestions.setState({ ...details, open: question, answer })
  })
}

export const closeMeetingQuestion = (): void => useMeetingQuestions.getState().answer()
