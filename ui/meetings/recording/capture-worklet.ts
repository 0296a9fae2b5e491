// This file runs in the audio engine's own thread, where these names exist and those of the page don't.
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void
declare const sampleRate: number

/** The engine works in steps of 128 samples. A message for each of them would keep the page busy; 40 ms are soon enough. */
const BLOCK_SAMPLES = 128 * Math.round((0.04 * sampleRate) / 128)
/**
 * The output's level: too low to be heard, but not silence. After 30 seconds of silence Chromium takes the engine
 * off the sound card's clock, and parts of the microphone's sound get lost or doubled.
 */
const INAUDIBLE = 1e-9

/** Hands the page all sound that arrives, without gaps: where nothing is connected, silence. Any message ends it. */
class CaptureProcessor extends AudioWorkletProcessor {
  private block = new Float32Array(BLOCK_SAMPLES)
  private filled = 0
  private isWanted = true

  constructor() {
    super()
    this.port.onmessage = () => (this.isWanted = false)
  }

  process([input]: Float32Array[][], [output]: Float32Array[][]): boolean {
    const silence = output?.[0]?.fill(INAUDIBLE)
    const samples = input?.[0] ?? silence
    if (!samples) return this.isWanted
    this.block.set(samples, this.filled)
    this.filled += samples.length
    if (this.filled < BLOCK_SAMPLES) return this.isWanted
    this.port.postMessage(this.block, [this.block.buffer])
    this.block = new Float32Array(BLOCK_SAMPLES)
    this.filled = 0
    return this.isWanted
  }
}

registerProcessor('capture-processor', CaptureProcessor)
