import { isMeetingLanguage } from '../languages'

export interface LiveLanguages {
  liveTranscriptMode: 'asr' | 'translation'
  liveTranscriptAudioLanId: string
  liveTranslationSourceLang: string
  liveTranslationTargetLang: string
}

/**
 * The request for live lines; undefined for a translation whose target language isn't chosen yet. Speech that can't be
 * translated comes as spoken lines.
 */
export function liveSubscription(
  languages: LiveLanguages,
  meeting: { sessionId: string; sourceLang: string },
  userId: string,
): { action: string; [field: string]: unknown } | undefined {
  const { liveTranslationSourceLang: chosen, liveTranslationTargetLang: tolan } = languages
  const spoken = languages.liveTranscriptAudioLanId || meeting.sourceLang || 'zh'
  const fromlan = [chosen, spoken].find(isMeetingLanguage)
  if (languages.liveTranscriptMode === 'asr' || !fromlan) {
    return { action: 'subscribe_asr', sampleRate: 16_000, format: 'wav', userId, language: spoken }
  }
  if (!isMeetingLanguage(tolan)) return undefined
  return { action: 'subscribe_translation', sid: meeting.sessionId, fromlan, tolan, userId }
}
