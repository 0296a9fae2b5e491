import { SUPPORTED_LANGUAGE_CODES, type LanguageCode } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { textsIn, type CloudTexts } from './texts'

/** Finds the words by which somebody asks for this, in any language. */
export const asksFor = (what: keyof CloudTexts['asks'], flags = 'iu'): RegExp =>
  new RegExp(SUPPORTED_LANGUAGE_CODES.map(language => textsIn(language).asks[what].source).join('|'), flags)

export const smallWordsIn = (language: LanguageCode): string[] => textsIn(language).smallWords.split(/\s+/)

/** The languages in Latin letters are told apart by their small words, and by the words that ask for something. */
const LATIN = (['en', 'de', 'fr', 'es'] as const).map(language => ({
  language,
  known: new Set(smallWordsIn(language)),
  asks: Object.values(textsIn(language).asks),
}))

/** The language of a question. If its words fit several languages, it is the application's. */
export function languageOf(question: string, application: string): LanguageCode {
  if (/[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(question)) return 'ja'
  if (/\p{Script=Han}/u.test(question)) return 'zh'
  if (/\p{Script=Cyrillic}/u.test(question)) return 'ru'
  const lower = question.toLowerCase()
  const words = lower.match(/\p{L}+/gu) ?? []
  const own = resolveSupportedLanguage(application)
  const [best] = LATIN.map(({ language, known, asks }) => ({
    language,
    fits:
      words.filter(word => known.has(word)).length +
      (asks.some(asked => asked.test(lower)) ? 1 : 0) +
      (language === own ? 0.5 : 0),
  })).sort((a, b) => b.fits - a.fits)
  return best?.language ?? 'en'
}
