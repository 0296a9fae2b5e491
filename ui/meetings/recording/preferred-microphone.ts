import type { MicrophoneEntry } from '#contract/bridge'
import { filterVirtualMicrophones } from '../microphones'

/** Names of microphones made for talking to other people. */
const GOOD_NAMES = /usb|bluetooth|camera|microphone|external|会议|麦克风|耳机|蓝牙|无线/
/** Name of the microphone built into a laptop's lid. */
const POOR_NAMES = /microphone array/

function score({ label }: MicrophoneEntry): number {
  const name = label.toLowerCase()
  return (GOOD_NAMES.test(name) ? 10 : 0) - (POOR_NAMES.test(name) ? 100 : 0)
}

/** The microphone a new meeting proposes; "" leaves the choice to the system. */
export function pickPreferredMicrophone(entries: MicrophoneEntry[]): string {
  const usable = filterVirtualMicrophones(entries).filter(({ deviceId }) => deviceId.trim())
  // Microphones are judged by their names, which the system may hide.
  if (!usable.some(({ label }) => label.trim())) return ''
  const best = usable.reduce((leader, entry) => (score(entry) > score(leader) ? entry : leader))
  if (score(best) > 0) return best.deviceId
  const standard = usable.find(({ deviceId }) => deviceId.toLowerCase().trim() === 'default')
  return (standard ?? usable[0])?.deviceId ?? ''
}
