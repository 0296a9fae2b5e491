import { SUPPORTED_LANGUAGE_CODES, type LanguageCode } from '#contract/app-settings'
import { de } from './de'
import { en } from './en'
import { es } from './es'
import { fr } from './fr'
import { ja } from './ja'
import { ru } from './ru'
import { zh } from './zh'

export type CloudTexts = typeof en

const TEXTS: Record<LanguageCode, CloudTexts> = { en, zh, ja, ru, es, de, fr }

export const textsIn = (language: LanguageCode): CloudTexts => TEXTS[language]

/** "Ada, Jonas and Mira" */
export const listIn = (language: LanguageCode, names: string[]): string =>
  new Intl.ListFormat(textsIn(language).locale).format(names)

/** "de" of "de-AT", if the cloud writes in this language. Cantonese is written in Chinese. */
export function knownLanguage(code: string): LanguageCode | undefined {
  const primary = code.toLowerCase().split('-')[0]
  return SUPPORTED_LANGUAGE_CODES.find(known => known === (primary === 'yue' ? 'zh' : primary))
}
