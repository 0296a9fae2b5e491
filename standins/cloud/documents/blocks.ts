/** A part of a document. `depth` counts from 1: a heading's rank, or how far an item stands in its list. */
export type Block =
  | { kind: 'heading' | 'item' | 'text' | 'note'; depth: number; text: string }
  /** The first row is the head. */
  | { kind: 'table'; rows: string[][] }

/** Reads the Markdown that summaries and reports use. "**bold**" stays in the texts. */
export const blocksOf = (markdown: string): Block[] =>
  markdown.split(/\n\n+/).flatMap((part): Block[] => {
    const lines = part.split('\n').filter(line => line.trim())
    if (!part.startsWith('|')) return lines.map(blockOf)
    const rows = lines.map(line => line.trim().slice(1, -1).split('|'))
    rows.splice(1, 1) // the line below the head
    return [{ kind: 'table', rows: rows.map(cells => cells.map(cell => cell.trim())) }]
  })

function blockOf(line: string): Block {
  const [, sign = '', text = line] = /^(#+|>|\s*-) (.*)$/.exec(line) ?? []
  const words = text.trim().replaceAll(/\[(.+?)\]\((.+?)\)/g, '$1 ($2)')
  if (sign.startsWith('#')) return { kind: 'heading', depth: sign.length, text: words }
  if (sign === '>') return { kind: 'note', depth: 1, text: words }
  return { kind: sign ? 'item' : 'text', depth: (sign.length + 1) / 2, text: words }
}

/** The lines of a table in Markdown; none without rows. */
export const tableOf = (head: string[], rows: string[][]): string[] =>
  rows.length === 0 ? [] : [head, head.map(() => '---'), ...rows].map(cells => `| ${cells.join(' | ')} |`)
