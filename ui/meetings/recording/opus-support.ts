/** How a meeting's sound travels to the cloud. */
export const OPUS_CONFIG = {
  codec: 'opus',
  sampleRate: 16_000,
  numberOfChannels: 1,
  bitrate: 56_000,
} as const satisfies AudioEncoderConfig

let supported: boolean | undefined
let check: Promise<boolean> | undefined

/** Asks the web view once. Calls during that question get the same answer. */
export function probeMeetingOpusSupport(): Promise<boolean> {
  check ??= askForOpus().then(answer => (supported = answer))
  return check
}

/** False until the first check has answered. */
export const isMeetingOpusSupported = (): boolean => supported === true

async function askForOpus(): Promise<boolean> {
  try {
    return (await AudioEncoder.isConfigSupported(OPUS_CONFIG)).supported === true
  } catch {
    return false // no encoder, or none that understands the question
  }
}
