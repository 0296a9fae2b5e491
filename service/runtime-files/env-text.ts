import { reasonText } from '#contract/reasons'
/**
 * The text of an environment file, one character for each byte (latin1), so that bytes in any encoding survive a
 * change. Skills read these files with the package dotenv, and so assignments are found as it finds them: behind
 * `export`, after "=" or ": ", between three kinds of quotes, over several lines, and before a comment.
 */
export type EnvText = string

interface Assignment {
  key: string
  value: string
  /** From the key, or the `export` before it, to the end of the value. */
  start: number
  end: number
  /** Where the value itself begins; `end` when there is none. */
  valueStart: number
}

/** White space in UTF-8: ASCII's, the mark that some editors put in front of a file, and two spaces that are typed. */
const BLANK = '(?:[\\t-\\r ]|\\xEF\\xBB\\xBF|\\xC2\\xA0|\\xE3\\x80\\x80)'
const QUOTED = '(?<quote>[\'"`])(?:\\\\\\k<quote>|(?!\\k<quote>)[^])*\\k<quote>'
const ASSIGNMENT = new RegExp(
  `^${BLANK}*(?<name>(?:export${BLANK}+)?(?<key>[\\w.-]+)(?:${BLANK}*=|:${BLANK}))` +
    `(?:${BLANK}*(?<value>${QUOTED})|(?<bare>[^#\\r\\n]+))?${BLANK}*(?:#.*)?$`,
  'dgm',
)

function* assignmentsIn(text: EnvText): Generator<Assignment> {
  for (const { groups = {}, indices } of text.matchAll(ASSIGNMENT)) {
    const [start, nameEnd] = indices?.groups?.['name'] ?? [0, 0]
    const found = groups['value'] ?? groups['bare'] ?? ''
    const [from] = indices?.groups?.[groups['value'] ? 'value' : 'bare'] ?? [nameEnd]
    const written = found.replace(/^[\t-\r ]+/, '')
    const valueStart = written ? from + found.length - written.length : nameEnd
    const end = valueStart + written.replace(/[\t-\r ]+$/, '').length
    yield { key: groups['key'] ?? '', value: readValue(written), start, end, valueStart }
  }
}

function readValue(written: string): string {
  const text = Buffer.from(written, 'latin1').toString().replaceAll(/\r\n?/g, '\n').trim()
  const value = text.replace(/^(['"`])([^]*)\1$/, '$2')
  return text.startsWith('"') ? value.replaceAll('\\n', '\n').replaceAll('\\r', '\r') : value
}

/** Every variable of the file. Of several assignments the last one counts. */
export function readEnv(text: EnvText): Map<string, string> {
  return new Map([...assignmentsIn(text)].map(({ key, value }) => [key, value]))
}

/** Replaces the value that counts, where it stands. Undefined when the variable isn't assigned. */
export function replaceInEnv(text: EnvText, key: string, value: string): EnvText | undefined {
  const found = [...assignmentsIn(text)].findLast(assignment => assignment.key === key)
  return found && text.slice(0, found.valueStart) + writeValue(key, value) + text.slice(found.end)
}

/** Takes every assignment of the variable out. A comment behind it stays; a line that is empty then goes. */
export function removeFromEnv(text: EnvText, key: string): EnvText {
  const found = [...assignmentsIn(text)].filter(assignment => assignment.key === key)
  return found.toReversed().reduce((rest, { start, end }) => {
    const before = rest.slice(0, start)
    const after = rest.slice(end).replace(/^[\t ]+/, '')
    const standsAlone = /(^|[\r\n])[\t ]*$/.test(before) && /^([\r\n]|$)/.test(after)
    return standsAlone ? before.replace(/[\t ]+$/, '') + after.replace(/^(\r\n|\r|\n)/, '') : before + after
  }, text)
}

export const envLine = (key: string, value: string): EnvText => `${key}=${writeValue(key, value)}`

/** Refuses what dotenv would read differently: between double quotes it takes "\n" for a line break. */
function writeValue(key: string, value: string): EnvText {
  if (/[\r\n\u2028\u2029]/.test(value)) throw new Error(reasonText('{key} 不能包含换行。', { key }))
  const quote = /^["'`]|#/.test(value)
    ? ["'", '"'].find(one => !value.includes(one) && !(one === '"' && /\\[rn]/.test(value)))
    : ''
  if (quote === undefined || (quote && value.endsWith('\\'))) {
    throw new Error(reasonText('{key} 含有无法写入 .env 文件的字符组合。', { key }))
  }
  return Buffer.from(quote + value + quote).toString('latin1')
}
