declare global {
  interface Window {
    /** The sound that the computer seems to play: silence, until a test connects a source. */
    computerSound: MediaStreamAudioDestinationNode
  }
}

/** Pages that capture the screen get `computerSound`: Chromium's own capture would deliver the microphone again. */
export function answerDisplayCapture(): void {
  navigator.mediaDevices.getDisplayMedia = async () => {
    if (!navigator.userActivation.isActive) throw new DOMException('No user gesture', 'InvalidStateError')
    window.computerSound ??= new AudioContext().createMediaStreamDestination()
    // A clone, since the page may stop the track that it gets.
    return window.computerSound.stream.clone()
  }
}
