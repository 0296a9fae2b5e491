import type { DisplayCapture } from '../session'

declare global {
  interface Window {
    /** The sound that the computer seems to play: silence, until a test connects a source. */
    computerSound: MediaStreamAudioDestinationNode
  }
}

/**
 * Pages that capture the screen get an empty picture and `computerSound`: Chromium's own capture would deliver the
 * microphone again. `ask` lets the application decide, as in Electron.
 */
export function answerDisplayCapture(ask: () => Promise<DisplayCapture>): void {
  navigator.mediaDevices.getDisplayMedia = async () => {
    if (!navigator.userActivation.isActive) throw new DOMException('No user gesture', 'InvalidStateError')
    const capture = await ask()
    if ('error' in capture) throw new DOMException('The screen can’t be captured', capture.error)
    const stream = capture.picture ? document.createElement('canvas').captureStream() : new MediaStream()
    if (capture.sound === 'none') return stream
    window.computerSound ??= new AudioContext().createMediaStreamDestination()
    // Clones, since the page may stop the track that it gets.
    for (const track of window.computerSound.stream.clone().getTracks()) {
      if (capture.sound === 'ended') track.stop()
      stream.addTrack(track)
    }
    return stream
  }
}
