import type { Point } from './sources'

/** Words that say how somebody asks, not what about. */
const EMPTY_WORDS = new Set(
  `about after all analyze and any are ask before both but can date did does for from get give had happen has have help her
  his how into its let list main make many may meeting more much need new not now our out please said she should show some tell than that the
  their them then there these they this those today two was week were what when where which who whom why will with work would you your
  我们 你们 什么 怎么 为什 为何 哪些 哪个 请问 一下 会议 这个 那个 是否 可以 告诉`.split(/\s+/),
)

/** Latin words without their endings, Chinese signs in pairs. */
function wordsOf(text: string): Set<string> {
  const runs =
    text
      .toLowerCase()
      .replaceAll(/(speaker|发言人) (?=\d)/g, 'speaker')
      .match(/\p{Script=Han}+|[\p{L}\p{N}]+/gu) ?? []
  const words = runs.flatMap(run =>
    /\p{Script=Han}/u.test(run)
      ? Array.from({ length: run.length - 1 }, (_, index) => run.slice(index, index + 2))
      : run.length > 2 || /\d\d/.test(run)
        ? [run]
        : [],
  )
  return new Set(
    words.filter(word => !EMPTY_WORDS.has(word)).map(word => word.replace(/(ing|ed|es|s|e)$/, '')),
  )
}

const MOST_HITS = 4

export interface Hits {
  points: Point[]
  /** How many of the question's words the best one has. */
  words: number
}

/** The points that share the question's rarer words, in their own order; each place only once. */
export function search(question: string, points: Point[]): Hits {
  const wanted = [...wordsOf(question)]
  const shared = points.map(({ text, about, source }) => {
    const known = wordsOf(`${about} ${text} ${source.text} ${source.section ?? ''}`)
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
    words: Math.max(0, ...hits.map(({ words }) => words)),
  }
}
