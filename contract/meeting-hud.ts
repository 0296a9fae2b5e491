/** The route of the floating window, which loads the same page as the main one. */
export const HUD_PATH = '/meeting-hud'

/** The newest line that was spoken, as the floating window shows it. */
interface MeetingHudLine {
  speaker: string
  text: string
  translation?: string
  time: string
}

/** What the main window tells the floating one about its meeting. */
export interface MeetingHudState {
  active: boolean
  paused: boolean
  /** Recording has begun, so that it can be ended and its microphone changed. */
  controlsEnabled: boolean
  elapsedSec: number
  sessionId: string
  micId: string
  recordWsReconnecting: boolean
  networkOnline: boolean
  /** Live lines come in: the window is a panel with the newest one, else a pill with the controls only. */
  liveTranscriptSubscribed: boolean
  liveTranscriptMode: 'asr' | 'translation'
  liveTranscriptAudioLanId: string
  liveTranslationSourceLang: string
  liveTranslationTargetLang: string
  lastLine: MeetingHudLine | null
}

/** How the windows stand after the service process has changed them. */
export interface MeetingHudChromeMode {
  hudWindowVisible: boolean
  /** The main window is minimised as long as the floating one is shown. */
  hudCompactMode: boolean
}

const text = (value: unknown) => (typeof value === 'string' ? value : '')
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

/** Undefined for anything but a record; whatever it lacks gets a value that does no harm. */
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

/** What a user does in the floating window; the main window carries it out. */
export type MeetingHudAction =
  | { name: (typeof WORDS)[number] }
  | { name: (typeof LANGUAGES)[number]; code: string }
  | { name: 'micInput'; deviceId: string; label?: string; groupId?: string }

const MIC_INPUT = 'micInput:'
const MIC_INPUT_MAX_LENGTH = 12_000

/** Actions travel as texts: a word, or a word, a colon and its value. */
export function writeMeetingHudAction(action: MeetingHudAction): string {
  if ('code' in action) return `${action.name}:${action.code}`
  if (action.name !== 'micInput') return action.name
  const { deviceId, label, groupId } = action
  const microphone = { d: deviceId, l: label || undefined, g: groupId || undefined }
  return MIC_INPUT + encodeURIComponent(JSON.stringify(microphone))
}

/** Undefined for whatever is no action. */
export function readMeetingHudAction(action: unknown): MeetingHudAction | undefined {
  if (typeof action !== 'string') return undefined
  if (action.startsWith(MIC_INPUT)) return readMicInput(action)
  // Its former value, a language, has become a choice of its own.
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
