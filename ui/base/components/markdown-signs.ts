import type { Link } from 'mdast'
import { findAndReplace } from 'mdast-util-find-and-replace'
import { attention } from 'micromark-core-commonmark'
import type {} from 'micromark-extension-gfm-autolink-literal'
import { gfmStrikethrough } from 'micromark-extension-gfm-strikethrough'
import type { Code, Construct, State, Token } from 'micromark-util-types'
import type {} from 'remark-parse'
import type { Processor } from 'unified'

/**
 * Tells Markdown's signs from those of the sentence. By Markdown's rules "**" beside punctuation needs a blank on its other side,
 * and a bare web address goes on to the next blank: Chinese, Japanese and other languages have none there. In any language, the
 * stars of "1920*1080" and "Kolleg*innen" make no italics. Name this plugin after the one for GitHub's Markdown.
 */
export function markdownSigns(this: Processor): void {
  const { micromarkExtensions, fromMarkdownExtensions } = this.data()
  const tildes = gfmStrikethrough({ singleTilde: false }).text?.[codeOf('~')] ?? []
  micromarkExtensions?.push({
    text: {
      [codeOf('*')]: besideLetters(attention),
      [codeOf('~')]: [tildes].flat().map(besideLetters),
      ...Object.fromEntries(['h', 'H', 'w', 'W'].map(letter => [codeOf(letter), address])),
    },
  })
  // GitHub's plugin looks for addresses once more in plain words, such as those in brackets. These are found before.
  fromMarkdownExtensions?.unshift({
    transforms: [tree => findAndReplace(tree, [ADDRESSES, linkTo], { ignore: ['link', 'linkReference'] })],
  })
}

const codeOf = (sign: string) => sign.charCodeAt(0)
/** A tokenizer also has codes for the ends of lines and of the text, which are no letters. */
const letterOf = (code: Code) => (code && code > 0 ? String.fromCharCode(code) : '')
const isLatin = (code: Code) => /[a-z\d]/i.test(letterOf(code))

const HAN = String.raw`\p{Script=Han}`
/** Korean has blanks, but none between a name and its ending. */
const OTHER_LETTERS = ['Hangul', 'Hiragana', 'Katakana', 'Thai', 'Lao', 'Khmer', 'Myanmar']
  .map(script => String.raw`\p{Script=${script}}`)
  .join('')
const WIDE_SIGNS = '、-〟！-･'
const WITHOUT_BLANKS = new RegExp(`[${HAN}${OTHER_LETTERS}${WIDE_SIGNS}]`, 'u')

/** Has the parser read "**" or "~~" by its own rules, and then judges anew whether a word can begin or end there. */
const besideLetters = (construct: Construct): Construct => ({
  ...construct,
  tokenize(effects, ok, nok) {
    const end = this.now()
    // In "时间:**5月" the letter before the colon tells the language.
    const start = { ...end, _bufferIndex: Math.max(end._bufferIndex - 2, 0) }
    const before = this.sliceSerialize({ start, end })
    const judge: State = code => {
      const [, signs] = this.events.at(-1) ?? []
      if (signs) judgeSigns(signs, before, letterOf(code))
      return ok(code)
    }
    return construct.tokenize.call(this, effects, judge, nok)
  },
})

/** Stars that belong to words and numbers: "1920*1080", "200元*12个月", "138****1234", "Kolleg*innen". */
const STARS_IN_WORDS = /[\p{L}\d]\*\d|\d\*{3,}\d|\p{Ll}\*\p{Ll}/u

/**
 * Lets "**" and "~~" open and close beside punctuation when such a letter is near, but not on the wrong side of a bracket or
 * comma, as in "（**必填）". A single "*" keeps its rules: there it often marks a note.
 */
function judgeSigns(signs: Token, before: string, after: string): void {
  const length = signs.end.offset - signs.start.offset
  const last = before.slice(-1)
  if (STARS_IN_WORDS.test(last + '*'.repeat(length) + after)) {
    signs._open = signs._close = false
  } else if (length > 1 && WITHOUT_BLANKS.test(before + after)) {
    signs._open ||= FIRST_IN_BOLD.test(after)
    signs._close ||= LAST_IN_BOLD.test(last)
  }
}

const FIRST_IN_BOLD = /[^\s\p{Pe}\p{Pf}、。，：；！？]/u
const LAST_IN_BOLD = /[^\s\p{Ps}\p{Pi}]/u
/** Behind a blank, "**" always begins bold text. Behind a letter it may also stand for a part of a name. */
const BOLD = new RegExp(
  String.raw`(?<!\S)\*\*.+?\*\*|\*\*(?=${FIRST_IN_BOLD.source}).+?(?<=${LAST_IN_BOLD.source})\*\*`,
  'gu',
)

/** Takes the signs of bold text from a line that is shown as plain text. Those of masked names stay: "张**、李**". */
export const withoutBold = (line: string): string => line.replaceAll(BOLD, bold => bold.slice(2, -2))

/** Where a bare address ends without a blank. */
const END = [
  '[">]',
  // The number of a source, which stands without a blank, too. "photo[1].png" and "/[2024]/" are names.
  String.raw`\[\d+\](?!=|\.\w|/(?<=/\[\d+\]/))`,
  // Punctuation of other scripts than Latin, but for the dots and dashes inside names, and the "’" of "L’Europe"
  String.raw`(?![\0-\x7f·・–]|’\p{Script=Latin})[\p{P}\p{S}]`,
  // "example.com에서", but in "/wiki/서울" the letters are the address's own
  String.raw`(?=[${OTHER_LETTERS}])(?<=[a-z\d!'),;\]*])`,
  // Chinese letters and that "’" may follow Latin ones in a path ("/wiki/C语言"), but not in the name of a server
  String.raw`(?=${HAN}|’)(?<=[!'),;\]*]|(?://|www\.)[^\s/?#]{0,253}[a-z\d])`,
].join('|')
/** Signs that belong to the sentence when they stand last. */
const OF_SENTENCE = String.raw`[!'),.:;?\]*_~]`
/** Looking any further (letters) for the end of each address would freeze the page at thousands of them without one. */
const MAX_ADDRESS = 2000
const ADDRESS = [
  String.raw`(?:https?://|www\.)(?:(?!${END})[^\s<]){1,${MAX_ADDRESS}}`,
  // A bracket that was opened in the address is its own.
  String.raw`(?<=\([^\s():]*\)|(?!${OF_SENTENCE}).)`,
  String.raw`(?=${OF_SENTENCE}*(?:${END}))`,
].join('')
const ADDRESS_HERE = new RegExp(`^${ADDRESS}`, 'iu')
const ADDRESSES = new RegExp(String.raw`(?<![a-z\d])${ADDRESS}`, 'giu')

const linkTo = (words: string): Link => ({
  type: 'link',
  url: /^www/i.test(words) ? `http://${words}` : words,
  children: [{ type: 'text', value: words }],
})

/** A bare address that ends without a blank. All others are left to GitHub's plugin. */
const address: Construct = {
  previous: code => !isLatin(code),
  tokenize(effects, ok, nok) {
    const start = this.now()
    const line = this.sliceSerialize({ start, end: { ...start, _bufferIndex: Infinity } })
    const [words] = ADDRESS_HERE.exec(line) ?? []
    // The words of a link can hold no other link.
    const isInLink = () => this.events.some(([, { type, _balanced }]) => type === 'labelLink' && !_balanced)
    if (!words || isLatin(this.previous) || isInLink()) return nok
    const kind = /^www/i.test(words) ? 'literalAutolinkWww' : 'literalAutolinkHttp'
    const inside: State = code => {
      if (this.now().offset < start.offset + words.length) {
        effects.consume(code)
        return inside
      }
      effects.exit(kind)
      effects.exit('literalAutolink')
      return ok(code)
    }
    return code => {
      effects.enter('literalAutolink')
      effects.enter(kind)
      return inside(code)
    }
  },
}
