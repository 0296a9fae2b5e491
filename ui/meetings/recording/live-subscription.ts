import { isMeetingLanguage } from '../languages'

export interface LiveLanguages {
  liveTranscriptMode: 'asr' | 'translation'
  liveTranscriptAudioLanId: string
  liveTranslationSourceLang: string
  liveTranslationTargetLang: string
}

/** The request for live lines; undefined for a translation whose target language isn't chosen yet. */
export function liveSubscription(
  languages: LiveLanguages,
  meeting: { sessionId: string; sourceLang: string },
  userId: string,
): { action: string; [field: string]: unknown } | undefined {
  const spoken = languages.liveTranscriptAudioLanId || meeting.sourceLang || 'zh'
  if (languages.liveTranscriptMode === 'asr') {
    return { action: 'subscribe_asr', sampleRate: 16_000, format: 'wav', userId, language: spoken }
  }
  const { liveTranslationSourceLang: chosen, liveTranslationTargetLang: tolan } = languages
  if (!isMeetingLanguage(tolan)) return undefined
  const fromlan = [chosen, spoken].find(isMeetingLanguage) ?? 'zh'
  return { action: 'subscribe_translation', sid: meeting.sessionId, fromlan, tolan, userId }
}
