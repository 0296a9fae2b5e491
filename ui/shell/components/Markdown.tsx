import type { Parent, Root, Table } from 'mdast'
import Renderer, { type Components } from 'react-markdown'
import gfm from 'remark-gfm'

/** A short text can announce a table of a million cells, and drawing them would freeze the page. */
const MAX_TABLE_CELLS = 5000

const components: Components = {
  // A new window opens in the system's browser; the page itself must stay where it is.
  a: ({ href, children }) => (
    <a href={href} target="_blank" rel="noreferrer" className="link">
      {children}
    </a>
  ),
  // Fetching a picture would tell its author that, when and where the text is read.
  img: ({ alt }) => alt,
}

/** Text from outside with tables, task lists and links. HTML in it stays text. */
export function Markdown({ children }: { children: string }) {
  return (
    <div className="prose">
      <Renderer remarkPlugins={plugins} components={components}>
        {children}
      </Renderer>
    </div>
  )
}

/** Shows tables that nobody could read as the text that they were written in. */
function oversizedTablesAsText() {
  return (tree: Root, file: { toString(): string }) => {
    const text = file.toString()
    const replaceBelow = (parent: Parent) => {
      parent.children = parent.children.map(node => {
        if (node.type === 'table' && cellsOf(node) > MAX_TABLE_CELLS) {
          return { type: 'code', value: text.slice(node.position?.start.offset, node.position?.end.offset) }
        }
        if ('children' in node) replaceBelow(node)
        return node
      })
    }
    replaceBelow(tree)
  }
}

/** As drawn: every row is filled up to the width of the first. */
const cellsOf = ({ children, align }: Table) => children.length * (align?.length ?? 1)

const plugins = [gfm, oversizedTablesAsText]
