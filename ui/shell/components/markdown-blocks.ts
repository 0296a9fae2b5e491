const FENCE = /^ {0,3}(`{3,}|~{3,})/
/** Goes on with the block above, though an empty line stands between them: items of a list, and what belongs to them. */
const CONTINUES = /^(\s|[-*+] |\d+[.)] )/
/** "[1]: https://…" names a link of another block. */
const DEFINITION = /^ {0,3}\[[^\]]+\]:/m

/**
 * Cuts a text between its top-level blocks, so that a text which grows at its end is read anew only from its last one.
 * In doubt two blocks stay together.
 */
export function markdownBlocks(text: string): string[] {
  if (DEFINITION.test(text)) return [text]
  const blocks: string[] = []
  let block = ''
  let fence = ''
  let afterGap = false
  for (const line of text.split(/(?<=\n)/)) {
    if (afterGap && !fence && line.trim() && !CONTINUES.test(line)) {
      blocks.push(block)
      block = ''
    }
    const [, mark = ''] = FENCE.exec(line) ?? []
    if (!fence) fence = mark
    else if (mark.startsWith(fence) && line.trim() === mark) fence = ''
    afterGap = !line.trim()
    block += line
  }
  return [...blocks, block]
}
