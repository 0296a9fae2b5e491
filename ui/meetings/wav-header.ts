const HEADER_BYTES = 44

/** What stands before the samples of a WAV file: one channel, 16 bits. */
export function wavHeader(soundBytes: number, sampleRate: number): Uint8Array<ArrayBuffer> {
  const header = new Uint8Array(HEADER_BYTES)
  const view = new DataView(header.buffer)
  const text = (at: number, letters: string) => header.set(new TextEncoder().encode(letters), at)
  text(0, 'RIFF')
  view.setUint32(4, soundBytes + HEADER_BYTES - 8, true)
  text(8, 'WAVEfmt ')
  view.setUint32(16, 16, true) // bytes of the description that follows
  view.setUint16(20, 1, true) // uncompressed
  view.setUint16(22, 1, true) // channels
  view.setUint32(24, sampleRate, true)
  view.setUint32(28, sampleRate * 2, true) // bytes for each second
  view.setUint16(32, 2, true) // bytes for each sample
  view.setUint16(34, 16, true) // bits for each sample
  text(36, 'data')
  view.setUint32(40, soundBytes, true)
  return header
}
