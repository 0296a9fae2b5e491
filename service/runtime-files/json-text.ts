import { parseJsonObject, type JsonObject } from '../core/json-object'

const STRING_OR_NUMBER = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g

/** Numbers that JavaScript would write differently are texts behind this character, until the document is text again. */
const MARK = '\0'
const MARKED_NUMBER = /"\\u0000(-?\d[\d.eE+-]*)"/g

/**
 * The text of a changed document. Numbers stay as the former text has them under the same key, maybe elsewhere:
 * JavaScript rounds the long ids of bots and channels.
 */
export function writeJson(document: JsonObject, former: string): string {
  const marked = former.replace(STRING_OR_NUMBER, token =>
    token.startsWith('"') || String(Number(token)) === token ? token : JSON.stringify(MARK + token),
  )
  const asWritten = new Map<string, string>()
  JSON.stringify(marked === former ? {} : parseJsonObject(marked), (key, value: unknown) => {
    if (typeof value === 'string' && value.startsWith(MARK)) {
      asWritten.set(`${key} ${Number(value.slice(MARK.length))}`, value)
    }
    return value
  })
  const keepNumber = (key: string, value: unknown) =>
    typeof value === 'number' ? (asWritten.get(`${key} ${value}`) ?? value) : value
  return JSON.stringify(document, asWritten.size > 0 ? keepNumber : undefined, 2).replace(MARKED_NUMBER, '$1')
}

/**
 * Whether the text names a key twice in one object. Only the last value is read, as in `written`, the same document's
 * text without the others.
 */
export const hasTwins = (text: string, written: string): boolean =>
  countStrings(text) !== countStrings(written)

const countStrings = (text: string): number =>
  (text.match(STRING_OR_NUMBER) ?? []).filter(token => token.startsWith('"')).length
