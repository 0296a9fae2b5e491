import type { LanguageCode } from '#contract/app-settings'
import { de } from './de'
import { en } from './en'
import { es } from './es'
import { fr } from './fr'
import { ja } from './ja'
import { ru } from './ru'
import { zh } from './zh'

export type ServiceTexts = typeof en

/** What the service process shows by itself, outside the pages. */
export const SERVICE_TEXTS: Record<LanguageCode, ServiceTexts> = { en, zh, ja, ru, es, de, fr }
