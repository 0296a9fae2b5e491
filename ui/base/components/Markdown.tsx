import type { Nodes, Parent, Root, Table } from 'mdast'
import { findAndReplace } from 'mdast-util-find-and-replace'
import { memo, useMemo, type ReactNode } from 'react'
import Renderer, { type Options } from 'react-markdown'
import gfm from 'remark-gfm'
import type { Processor } from 'unified'
import { webAddress } from '../read-record'
import { markdownBlocks } from './markdown-blocks'
import { markdownSigns } from './markdown-signs'

/** A short text can announce a table of a million cells, and drawing them would freeze the page. */
const MAX_TABLE_CELLS = 5000
/** Blocks that are longer (in characters) or nested too deep would take seconds to parse: they are shown as plain text. */
const MAX_BLOCK = 50_000
const TOO_DEEP = /^(?:[ \t]*(?:>|[-*+][ \t]|\d+[.)][ \t])){50}/m

/**
 * Opens web addresses in the system's browser, since the page itself must not navigate away. Other addresses are
 * shown as text. The tooltip tells where a link leads, whatever its words say.
 */
export const MarkdownLink = ({ href, children }: { href?: string; children?: ReactNode }) =>
  webAddress(href) ? (
    <a href={href} title={href} target="_blank" rel="noreferrer" className="link">
      {children}
    </a>
  ) : (
    children
  )

/** How Markdown is parsed and drawn. */
type Dialect = Required<Pick<Options, 'remarkPlugins' | 'components'>>

/** Draws Markdown from outside, with tables, task lists and links. HTML in it is shown as text. */
export function Markdown({ dialect = usual, children }: { dialect?: Dialect; children: string }) {
  const blocks = useMemo(() => markdownBlocks(children), [children])
  return (
    <div className="prose">
      {blocks.map((block, index) => (
        <Block key={index} dialect={dialect}>
          {block}
        </Block>
      ))}
    </div>
  )
}

/** Memoized: while a text grows, only its last block changes. */
const Block = memo(function Block({ dialect, children }: { dialect: Dialect; children: string }) {
  return children.length > MAX_BLOCK || TOO_DEEP.test(children) ? (
    <p className="whitespace-pre-wrap">{children}</p>
  ) : (
    <Renderer {...dialect}>{children}</Renderer>
  )
})

/** HTML is shown as text. The parser needn't know it, and reads the Markdown between its tags. */
function htmlAsText(this: Processor) {
  this.data().micromarkExtensions?.push({ disable: { null: ['htmlFlow', 'htmlText'] } })
}

/** Keeps lines, which Markdown would join. In a table's cell, only "<br>" can begin one. */
const keepLines = () => (tree: Root) =>
  findAndReplace(tree, [/<br *\/?>(?:\r?\n)?|\r?\n/gi, () => ({ type: 'break' })])

/** Bullets, columns and the bar of a quotation stand on the side where the first letter's script begins. */
const setSides = () => (tree: Root) => {
  for (const node of tree.children)
    if (['list', 'table', 'blockquote'].includes(node.type)) node.data = { hProperties: { dir: 'auto' } }
}

/** Shows tables that are too large to read as their Markdown text, and marks cells in which words may be broken. */
function readableTables() {
  return (tree: Root, file: { toString(): string }) => {
    const text = file.toString()
    const sourceOf = ({ position }: Nodes) => text.slice(position?.start.offset, position?.end.offset)
    const replaceBelow = (parent: Parent) => {
      parent.children = parent.children.map(node => {
        if (node.type === 'table' && cellsOf(node) > MAX_TABLE_CELLS)
          return { type: 'code', value: sourceOf(node) }
        if (node.type === 'tableCell' && LONG_WORD.test(sourceOf(node)))
          node.data = { hProperties: { className: ['long-words'] } }
        if ('children' in node) replaceBelow(node)
        return node
      })
    }
    replaceBelow(tree)
  }
}

/** Longer than a name in a script without capitals. In Chinese, it may be a whole sentence, with Latin names and figures. */
const LONG_WORD = /\p{Lo}[\p{L}\p{M}\p{N}]{6}/u

/** Counts the cells that are drawn: every row is filled up to the width of the first. */
const cellsOf = ({ children, align }: Table) => children.length * (align?.length ?? 1)

const usual: Dialect = {
  remarkPlugins: [
    // "5~7 days, 10~15 people" would otherwise be struck through from one sign to the other.
    [gfm, { singleTilde: false }],
    markdownSigns,
    htmlAsText,
    keepLines,
    readableTables,
    setSides,
  ],
  components: {
    a: MarkdownLink,
    // Fetching a picture would tell its author that, when and where the text is read.
    img: ({ alt }) => alt,
  },
}

/** Adds plugins and components to the usual dialect. Call it once: a new dialect has every block drawn anew. */
export const markdownDialect = ({ remarkPlugins = [], components }: Partial<Dialect>): Dialect => ({
  remarkPlugins: [...(usual.remarkPlugins ?? []), ...(remarkPlugins ?? [])],
  components: { ...usual.components, ...components },
})
