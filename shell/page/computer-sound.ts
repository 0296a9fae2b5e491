declare global {
  interface Window {
    /** What the computer seems to play: silence, until a test connects a source. */
    computerSound: MediaStreamAudioDestinationNode
  }
}

/** Chromium's own capture of the screen would bring the microphone a second time. */
export function answerDisplayCapture(): void {
  navigator.mediaDevices.getDisplayMedia = async () => {
    if (!navigator.userActivation.isActive) throw new DOMException('No user gesture', 'InvalidStateError')
    window.computerSound ??= new AudioContext().createMediaStreamDestination()
    // The page may stop the track that it gets.
    return window.computerSound.stream.clone()
  }
}
