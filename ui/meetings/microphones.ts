import type { MicrophoneEntry } from '#contract/bridge'

/** Pickers can't hold an empty value; the system's default microphone is stored as "". */
export const MIC_SYSTEM_DEFAULT_ID = '__mic_system_default__'

/** Words in the names of microphones that are really other programs. */
const VIRTUAL_MICROPHONE_WORDS = ['transcreen']

export const filterVirtualMicrophones = (microphones: MicrophoneEntry[]): MicrophoneEntry[] =>
  microphones.filter(
    ({ label }) => !VIRTUAL_MICROPHONE_WORDS.some(word => label.toLowerCase().includes(word)),
  )

export async function enumerateMicrophones(): Promise<MicrophoneEntry[]> {
  // Absent where the page's origin isn't secure.
  const mediaDevices = navigator.mediaDevices as MediaDevices | undefined
  const devices = (await mediaDevices?.enumerateDevices()) ?? []
  return filterVirtualMicrophones(
    devices
      .filter(({ kind }) => kind === 'audioinput')
      .map(({ deviceId, label, groupId }) => ({
        kind: 'audioinput',
        deviceId,
        label,
        ...(groupId && { groupId }),
      })),
  )
}

/** The bridge's list asks for permission first, so that the names of the microphones are known. */
export async function listMicrophones({ preferPreloadMicApi = false } = {}): Promise<MicrophoneEntry[]> {
  if (preferPreloadMicApi) {
    const listed = (await window.microphone?.list().catch(() => [])) ?? []
    const usable = filterVirtualMicrophones(listed.filter(({ deviceId }) => deviceId.trim()))
    if (usable.length > 0) return usable
  }
  return enumerateMicrophones()
}
