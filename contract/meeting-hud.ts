/** The route of the floating meeting window. Both windows load the same page and differ by their route. */
export const HUD_PATH = '/meeting-hud'

/** The newest line that was spoken, as the floating window shows it. */
interface MeetingHudLine {
  speaker: string
  text: string
  translation?: string
  time: string
}

/** The state of the meeting, which the main window sends to the floating window. */
export interface MeetingHudState {
  active: boolean
  paused: boolean
  /** The recording has begun, so the user can end it or change its microphone. */
  controlsEnabled: boolean
  elapsedSec: number
  sessionId: string
  micId: string
  recordWsReconnecting: boolean
  networkOnline: boolean
  /** None is heard at the moment. */
  noMicrophone: boolean
  /** Whether the floating window shows the newest transcript line. Otherwise it is a small pill of controls. */
  liveTranscriptSubscribed: boolean
  liveTranscriptMode: 'asr' | 'translation'
  liveTranscriptAudioLanId: string
  liveTranslationSourceLang: string
  liveTranslationTargetLang: string
  lastLine: MeetingHudLine | null
}

/** Which of the two windows are shown, after the service process has changed it. */
export interface MeetingHudChromeMode {
  hudWindowVisible: boolean
  /** The main window is minimised while the floating window is shown. */
  hudCompactMode: boolean
}

const text = (value: unknown) => (typeof value === 'string' ? value : '')
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** Reads a state from the other window. Missing or wrong fields get harmless values. Undefined if it is no record. */
export function readMeetingHudState(value: unknown): MeetingHudState | undefined {
  if (!isRecord(value)) return undefined
  const { lastLine } = value
  return {
    active: Boolean(value.active),
    paused: Boolean(value.paused),
    controlsEnabled: Boolean(value.controlsEnabled),
    elapsedSec: Number(value.elapsedSec) || 0,
    sessionId: text(value.sessionId),
    micId: text(value.micId),
    recordWsReconnecting: Boolean(value.recordWsReconnecting),
    networkOnline: value.networkOnline !== false,
    noMicrophone: Boolean(value.noMicrophone),
    liveTranscriptSubscribed: Boolean(value.liveTranscriptSubscribed),
    liveTranscriptMode: value.liveTranscriptMode === 'translation' ? 'translation' : 'asr',
    liveTranscriptAudioLanId: text(value.liveTranscriptAudioLanId),
    liveTranslationSourceLang: text(value.liveTranslationSourceLang),
    liveTranslationTargetLang: text(value.liveTranslationTargetLang),
    lastLine: isRecord(lastLine)
      ? {
          speaker: text(lastLine.speaker),
          text: text(lastLine.text),
          translation: text(lastLine.translation),
          time: text(lastLine.time),
        }
      : null,
  }
}

const WORDS = ['pause', 'resume', 'end', 'expand', 'enableTranslation', 'disableTranslation'] as const
const LANGUAGES = ['audioLang', 'translationSource', 'translationTarget'] as const

/** A user's action in the floating window. The main window carries it out. */
export type MeetingHudAction =
  | { name: (typeof WORDS)[number] }
  | { name: (typeof LANGUAGES)[number]; code: string }
  | { name: 'micInput'; deviceId: string; label?: string; groupId?: string }

const MIC_INPUT = 'micInput:'
const MIC_INPUT_MAX_LENGTH = 12_000

/** Turns an action into the string that is sent to the main window: "pause", "audioLang:en". */
export function writeMeetingHudAction(action: MeetingHudAction): string {
  if ('code' in action) return `${action.name}:${action.code}`
  if (action.name !== 'micInput') return action.name
  const { deviceId, label, groupId } = action
  const microphone = { d: deviceId, l: label || undefined, g: groupId || undefined }
  return MIC_INPUT + encodeURIComponent(JSON.stringify(microphone))
}

/** Reads a string made by `writeMeetingHudAction`; undefined if it names no action. */
export function readMeetingHudAction(action: unknown): MeetingHudAction | undefined {
  if (typeof action !== 'string') return undefined
  if (action.startsWith(MIC_INPUT)) return readMicInput(action)
  // This action once carried a language, which `translationTarget` sets now.
  if (action.startsWith('enableTranslation:')) return { name: 'enableTranslation' }
  const word = WORDS.find(name => name === action)
  if (word) return { name: word }
  const name = LANGUAGES.find(start => action.startsWith(`${start}:`))
  return name && { name, code: action.slice(name.length + 1).trim() }
}

function readMicInput(action: string): MeetingHudAction | undefined {
  if (action.length > MIC_INPUT_MAX_LENGTH) return undefined
  try {
    const microphone: unknown = JSON.parse(decodeURIComponent(action.slice(MIC_INPUT.length)))
    if (!isRecord(microphone) || typeof microphone.d !== 'string') return undefined
    const { d: deviceId, l, g } = microphone
    return { name: 'micInput', deviceId, label: text(l) || undefined, groupId: text(g) || undefined }
  } catch {
    return undefined
  }
}
