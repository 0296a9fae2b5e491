import { SUPPORTED_LANGUAGE_CODES } from '#contract/app-settings'
import { textsIn } from '../languages/texts'
import { smallWordsIn } from '../languages/questions'
import type { Point } from './sources'

/** Latin words without their endings, Chinese signs in pairs. */
function wordsOf(text: string): Set<string> {
  const runs =
    text
      .replaceAll(/\bMay\b/g, 'month5') // the month, not the verb
      .toLowerCase()
      .replaceAll(SPEAKER, 'speaker')
      .replaceAll(/\p{Script=Hiragana}+/gu, ' ') // the grammar of Japanese
      .replaceAll(CHINESE_SMALL_WORDS, ' ')
      .match(/\p{Script=Han}+|[\p{Script=Katakana}ー]+|[\p{L}\p{N}]+/gu) ?? []
  const words = runs.flatMap(run =>
    /\p{Script=Han}/u.test(run)
      ? Array.from({ length: run.length - 1 }, (_, index) => run.slice(index, index + 2))
      : run.length > 2 || /\d\d/.test(run)
        ? [withoutEnding(run)]
        : [],
  )
  return new Set(words.filter(word => !EMPTY.has(word)).map(word => (BEGINS.has(word) ? 'begin' : word)))
}
const withoutEnding = (word: string) => word.replace(/s$/, '').replace(/(?<=...)(ing|ed|e)$/, '')
const EMPTY = new Set(SUPPORTED_LANGUAGE_CODES.flatMap(smallWordsIn).map(withoutEnding))
const BEGINS = new Set(
  SUPPORTED_LANGUAGE_CODES.flatMap(language => textsIn(language).begins.split(' ')).map(withoutEnding),
)
/** Chinese has no blanks between its words. */
const CHINESE_SMALL_WORDS = new RegExp(smallWordsIn('zh').join('|'), 'g')
/** "Speaker " before a number, in any language. */
const SPEAKER = new RegExp(
  `(${SUPPORTED_LANGUAGE_CODES.map(language => textsIn(language).speaker('').toLowerCase()).join('|')})(?=\\d)`,
  'g',
)

const MOST_HITS = 3

interface Hits {
  points: Point[]
  /** The share of the question's words that the best point has, from 0 to 1. */
  share: number
  /** The question names no subject, so it is about everything. */
  isAboutAll: boolean
}

/** The points that share the question's rarer words, in their original order; only one point of each source. */
export function search(question: string, points: Point[]): Hits {
  const subjects = points.map(({ about }) => wordsOf(about))
  // A word that stands in the subject of every point tells none from another.
  const wanted = [...wordsOf(question)].filter(word => !subjects.every(words => words.has(word)))
  const shared = points.map(({ text, about, source }) => {
    const known = wordsOf(`${about} ${text} ${source.section ?? ''}`)
    return wanted.filter(word => known.has(word))
  })
  const frequency = new Map<string, number>()
  for (const word of shared.flat()) frequency.set(word, (frequency.get(word) ?? 0) + 1)
  const rarity = (word: string) => Math.log(1 + points.length / (frequency.get(word) ?? 1))

  const places = new Set<unknown>()
  const hits = points
    .map((point, index) => {
      const words = shared[index] ?? []
      return { point, index, words: words.length, score: words.reduce((sum, word) => sum + rarity(word), 0) }
    })
    .sort((a, b) => b.score - a.score)
    .filter(({ score }, _, [best]) => score > 0 && score >= (best?.score ?? 0) * 0.6)
    .filter(({ point }) => !places.has(point.source.id) && places.add(point.source.id))
    .slice(0, MOST_HITS)
  return {
    points: hits.sort((a, b) => a.index - b.index).map(({ point }) => point),
    share: Math.max(0, ...hits.map(({ words }) => words)) / Math.max(1, wanted.length),
    isAboutAll: wanted.length === 0,
  }
}
