const LONGEST = 140

/** The beginning of a text without its Markdown and its sources' numbers. */
export function summaryOfContent(content: string): string {
  const plain = content
    .replaceAll(/^#{1,6}\s+/gm, '')
    .replaceAll(/ ?\[\d+\]|\*\*|`/g, '')
    .replaceAll(/[*_>[\]()|-]/g, ' ')
    .replaceAll(/\s+/g, ' ')
    .trim()
  return plain.length > LONGEST ? `${plain.slice(0, LONGEST)}…` : plain
}
