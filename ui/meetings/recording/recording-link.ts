import type { LiveMeeting } from '../live-meeting-store'
import type { Sending } from '../connection/cloud-connection'
import type { CloudMessage } from '../connection/cloud-messages'

/**
 * What a live meeting hands to the part that records it. The session owns the connection to the meeting
 * cloud: it opens it again after a loss, and ends the meeting.
 */
export interface RecordingLink {
  /**
   * Hears every message of the meeting's connection, in order. Messages that came before anybody listened
   * are told first, at once: a fast cloud says "recording_started" that early. Answers the function that ends the
   * subscription.
   */
  onMessage(listener: (message: CloudMessage) => void): () => void
  isOpen(): boolean
  /** Sends one frame of sound. It is lost unless the answer is "sent". */
  sendFrame(frame: Uint8Array<ArrayBuffer>): Sending
  /** Whether the cloud has got all sound that was sent over the connection before this one. */
  isSoundDelivered(): boolean
  /** The connection may have died without a word: another one takes its place. */
  reopen(): void
  /** Ends the meeting as the user asks for it. The last frames may still follow. */
  end(): void
  /** The cloud has ended the connection of the live lines: it takes no more sound for this meeting. */
  endWithLines(message: CloudMessage): void
  /** No sound can be recorded: ends the meeting and tells the user why. */
  giveUp(cause: unknown): void
  /** Changes the meeting's record: another microphone, for example. */
  patchMeeting(patch: Partial<LiveMeeting>): void
}
