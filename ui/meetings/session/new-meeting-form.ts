import type { MicrophoneEntry } from '#contract/bridge'
import { defaultMeetingLanguages, meetingLanguageOptions } from '../languages'
import type { LiveMeeting } from '../live-meeting-store'

/** What the user sets up before a meeting. Each mode keeps its own spoken language. */
export interface NewMeetingForm extends Pick<LiveMeeting, 'title' | 'mode' | 'micId' | 'speakerDiarization'> {
  sourceLang: string
  targetLang: string
  /** Spoken in a meeting that is only transcribed: speech recognition knows more languages. */
  asrLangCode: string
}

/** YYYY-MM-DD HH:mm:ss in local time. */
export function localTime(): string {
  const now = new Date()
  const local = new Date(now.getTime() - now.getTimezoneOffset() * 60_000)
  return local.toISOString().slice(0, 19).replace('T', ' ')
}

export const newMeetingForm = (mode: LiveMeeting['mode'], uiLanguage: string): NewMeetingForm => ({
  title: localTime(),
  mode,
  micId: '',
  speakerDiarization: true,
  ...defaultMeetingLanguages(uiLanguage),
})

/** Sets the spoken language. If it was the target of the translation, the target changes to another one. */
export function withSourceLanguage(form: NewMeetingForm, sourceLang: string): NewMeetingForm {
  const other = meetingLanguageOptions.find(({ code }) => code !== sourceLang)
  const targetLang = form.targetLang === sourceLang ? (other?.code ?? 'en') : form.targetLang
  return { ...form, sourceLang, targetLang }
}

/** The dictionary's key of what keeps the meeting from starting. */
export function problemOf(form: NewMeetingForm, microphones: MicrophoneEntry[]): string | undefined {
  if (!form.title.trim()) return 'devices.ipc.meetingNameRequired'
  if (microphones.length === 0) return 'devices.ipc.micRequired'
  return undefined
}

export function toMeeting(form: NewMeetingForm, microphones: MicrophoneEntry[]): LiveMeeting {
  const { asrLangCode, sourceLang, ...rest } = form
  const microphone = form.micId ? microphones.find(({ deviceId }) => deviceId === form.micId) : undefined
  return {
    ...rest,
    title: form.title.trim(),
    sourceLang: form.mode === 'transcribe_only' ? asrLangCode : sourceLang,
    micLabel: microphone?.label.trim() || undefined,
    micGroupId: microphone?.groupId,
    sessionId: '',
    deviceSn: '',
  }
}
