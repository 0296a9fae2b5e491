/** How a text begins, without its Markdown and its sources' numbers. */
export function summaryOfContent(content: string): string {
  const plain = content
    .replaceAll(/^ *(#{1,6} +|[|: -]+|[-*+>] )/gm, '')
    .replaceAll(/\[([^\]]+)\]\([^)]*\)/g, '$1')
    .replaceAll(/ ?\[\d+\]|\*\*|`/g, '')
    .replaceAll(/(?:[\s|]|<br *\/?>)+/gi, ' ')
    .trim()
  const [beginning] = /^.{140}(?=.)/u.exec(plain) ?? []
  // Chinese and Japanese have blanks only here and there.
  return beginning ? `${beginning.replace(/ \S{0,19}$/, '')}…` : plain
}
