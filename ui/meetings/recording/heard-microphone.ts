import { enumerateMicrophones } from '../microphones'
import {
  becomesAudible,
  openMeetingMicStream,
  type MicCaptureResolution,
  type OpenedMicrophone,
} from './meeting-microphone'
import { stopStreamTracks } from './microphone-access'

/** The microphone that a meeting hears: the chosen one, or another one as long as that is missing or silent. */
export class HeardMicrophone {
  private heard: OpenedMicrophone | undefined
  /** The chosen microphone while it is silent and another one is heard. */
  private silentChoice: MediaStream | undefined
  private isClosed = false
  private improvement = Promise.resolve()

  constructor(
    /** "" leaves the choice to the system. */
    private deviceId: string,
    private readonly constraints: MediaTrackConstraints,
    private readonly onHeard: (microphone: OpenedMicrophone) => void,
  ) {}

  get stream(): MediaStream | undefined {
    return this.heard?.stream
  }

  /** False when it was pulled out, for example. */
  get isLive(): boolean {
    return this.stream?.active === true
  }

  /** Changes the microphone. Another one takes its place when it can't be opened, or the former one stays. */
  async choose(deviceId = this.deviceId): Promise<MicCaptureResolution> {
    this.deviceId = deviceId
    const { heard, silentChoice } = await openMeetingMicStream(deviceId, this.constraints)
    // The recording has ended meanwhile, or the user has chosen again.
    if (this.isClosed || this.deviceId !== deviceId) {
      stopStreamTracks(heard.stream)
      stopStreamTracks(silentChoice?.stream)
      return heard.resolved
    }
    this.hear(heard)
    stopStreamTracks(this.silentChoice)
    this.silentChoice = silentChoice?.stream
    if (silentChoice) void this.awaitSound(silentChoice)
    return heard.resolved
  }

  /** Takes the chosen microphone again when it is plugged in again, and any other when the present one is gone. */
  improve(): Promise<void> {
    // A device that is plugged in is reported several times.
    return (this.improvement = this.improvement.then(() => this.openBetter()))
  }

  close(): void {
    this.isClosed = true
    stopStreamTracks(this.heard?.stream)
    stopStreamTracks(this.silentChoice)
  }

  private hear(microphone: OpenedMicrophone): void {
    const { stream } = microphone
    stopStreamTracks(this.heard?.stream)
    this.heard = microphone
    // This event tells that the microphone was lost: it doesn't come when we stop the track.
    stream.getAudioTracks()[0]?.addEventListener('ended', () => {
      if (stream === this.heard?.stream) void this.improve()
    })
    this.onHeard(microphone)
  }

  private async openBetter(): Promise<void> {
    const isChoiceOpen = !this.heard?.resolved.fellBackFromConfigured || this.silentChoice?.active
    if (this.isClosed || (this.isLive && isChoiceOpen)) return
    const listed = await enumerateMicrophones().catch(() => [])
    if (listed.some(({ deviceId }) => !this.isLive || deviceId === this.deviceId)) {
      await this.choose().catch(() => undefined) // pulled out again
    }
  }

  private async awaitSound(choice: OpenedMicrophone): Promise<void> {
    // As at the start, a microphone whose level can't be measured counts as audible.
    if (!(await becomesAudible(choice.stream).catch(() => true))) return
    this.silentChoice = undefined
    this.hear(choice)
  }
}
