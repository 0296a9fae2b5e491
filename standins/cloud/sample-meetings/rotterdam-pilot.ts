/*
 * Merges seven single-language scripts of one conversation into one sample meeting, whose spoken
 * lines then get their timing with English as the language passed along. Unlike the bilingual
 * samples, points are written inside the scripts, so lines and points come out of the same call.
 */
import { de } from './rotterdam-pilot/de'
import { en } from './rotterdam-pilot/en'
import { es } from './rotterdam-pilot/es'
import { fr } from './rotterdam-pilot/fr'
import { ja } from './rotterdam-pilot/ja'
import { ru } from './rotterdam-pilot/ru'
import { zh } from './rotterdam-pilot/zh'
import { timed, type SampleMeeting } from './sample-meeting'
import { joinScripts } from './script'

/**
 * The scripts carry no line numbers, so order is the only thing that links a sentence to its
 * translations. A line added, dropped or moved in one language has to be changed at the same place
 * in the others. The object keys are the language codes, which is why each import is named after
 * its language.
 */
const { lines, points } = joinScripts({ en, zh, ja, ru, es, de, fr })

/** The conversation that the cloud "hears" in every live meeting, too. */
export const rotterdamPilot: SampleMeeting = {
  name: 'Rotterdam pilot: go or no-go',
  createdAt: '2025-04-08 10:00',
  language: 'en',
  ready: { transcript: true, translation: 'zh', notes: 'en' },
  lines: timed(lines, 'en'),
  points,
  notes: {},
}
