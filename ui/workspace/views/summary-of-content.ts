const LONGEST = 140

/** How a text begins, without its headings, its Markdown and its sources' numbers. */
export function summaryOfContent(content: string): string {
  const plain = content
    .replaceAll(/^ *(#{1,6} .*|[|: -]+|[-*+>] )/gm, '')
    .replaceAll(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replaceAll(/ ?\[\d+\]|\*\*|`/g, '')
    .replaceAll(/[\s|]+/g, ' ')
    .trim()
  return plain.length > LONGEST ? `${plain.slice(0, LONGEST).replace(/ \S*$/, '')}…` : plain
}
