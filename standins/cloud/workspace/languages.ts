/** The languages that the assistant speaks. Questions in any other language are answered in English. */
export type Language = 'en' | 'zh'

export const languageOf = (words: string): Language =>
  /\p{Script=Han}/u.test(words) && !/[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(words) ? 'zh' : 'en'

export const inEither = <T>(language: Language, en: T, zh: T): T => (language === 'zh' ? zh : en)
