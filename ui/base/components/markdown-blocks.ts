const FENCE = /^ {0,3}(`{3,}|~{3,})/
/** The first line of a list item. Its bullet, or the character after its number, tells one list from another. */
const ITEM = /^\d*([-*+.)]) /
/** A list is cut into blocks of about this length (characters). */
const LONG_LIST = 2000
/** Nobody reads a text further than this (characters): the rest is one block. */
const LONG_TEXT = 200_000
/** "[1]: https://…" defines a link that other blocks can use. */
const DEFINITION = /^ {0,3}\[[^\]]+\]:/m

/**
 * Cuts Markdown into its top-level blocks, so that only the last one is parsed anew while the text grows at its end.
 * In doubt two blocks stay together.
 */
export function markdownBlocks(text: string): string[] {
  if (DEFINITION.test(text)) return [text]
  const blocks: string[] = []
  let block = ''
  /** The bullet of the list in `block`. */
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
