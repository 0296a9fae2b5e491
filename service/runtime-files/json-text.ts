import { isJsonObject, ownValue, parseJsonObject, type JsonObject } from '../core/json-object'

const STRING_OR_NUMBER = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g

/** A number in a text, between quotes and behind this character, is one that JavaScript would write differently. */
const MARK = '\0'
const MARKED_NUMBER = /"\\u0000(-?\d[\d.eE+-]*)"/g

/**
 * The text of a changed document. Numbers that haven't changed stay as they stand in the former text: JavaScript rounds
 * the long ids of bots and channels.
 */
export function writeJson(document: JsonObject, former: string): string {
  const marked = former.replace(STRING_OR_NUMBER, token =>
    token.startsWith('"') || String(Number(token)) === token ? token : JSON.stringify(MARK + token),
  )
  const complete = marked === former ? document : withMarkedNumbers(document, parseJsonObject(marked))
  return JSON.stringify(complete, null, 2).replace(MARKED_NUMBER, '$1')
}

function withMarkedNumbers(value: unknown, former: unknown): unknown {
  if (typeof former === 'string' && former.startsWith(MARK)) {
    return value === Number(former.slice(MARK.length)) ? former : value
  }
  if (Array.isArray(value) && Array.isArray(former)) {
    return value.map((one, index) => withMarkedNumbers(one, former[index]))
  }
  if (!isJsonObject(value) || !isJsonObject(former)) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, one]) => [key, withMarkedNumbers(one, ownValue(former, key))]),
  )
}

/**
 * Whether the text names a key twice in one object. Only the last value is read, as in `written`, the same document's
 * text without the others.
 */
export const hasTwins = (text: string, written: string): boolean =>
  countStrings(text) !== countStrings(written)

const countStrings = (text: string): number =>
  (text.match(STRING_OR_NUMBER) ?? []).filter(token => token.startsWith('"')).length
