const FENCE = /^ {0,3}(`{3,}|~{3,})/
/** The first line of an item. Its sign, or what follows its number, says of which list. */
const ITEM = /^\d*([-*+.)]) /
/** So much of a list is read at once (letters). */
const LONG_LIST = 2000
/** Nobody reads further (letters): the rest is one block. */
const LONG_TEXT = 200_000
/** "[1]: https://…" names a link of another block. */
const DEFINITION = /^ {0,3}\[[^\]]+\]:/m

/**
 * Cuts a text between its top-level blocks, so that a text which grows at its end is read anew only from its last one.
 * In doubt two blocks stay together. A long list becomes several.
 */
export function markdownBlocks(text: string): string[] {
  if (DEFINITION.test(text)) return [text]
  const blocks: string[] = []
  let block = ''
  /** The sign of the list in it. */
  let list: string | undefined
  let fence = ''
  let afterGap = false
  let length = 0
  for (const line of text.split(/(?<=\n)/)) {
    const [, sign] = ITEM.exec(line) ?? []
    const isNextItem = sign !== undefined && sign === list
    const isNew = isNextItem ? block.length > LONG_LIST : afterGap && /^\S/.test(line)
    if (isNew && !fence && length < LONG_TEXT) {
      blocks.push(block)
      block = ''
      list = undefined
    }
    const [, mark = ''] = FENCE.exec(line) ?? []
    if (!fence) {
      list ??= sign
      fence = mark
    } else if (mark.startsWith(fence) && line.trim() === mark) fence = ''
    afterGap = !line.trim()
    block += line
    length += line.length
  }
  return [...blocks, block]
}
