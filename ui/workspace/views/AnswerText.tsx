import { createContext, useContext } from 'react'
import type { PhrasingContent, Root } from 'mdast'
import { findAndReplace } from 'mdast-util-find-and-replace'
import type { WorkspaceCitation } from '#contract/meeting-workspace'
import { classes } from '../../base/components/classes'
import { Markdown, markdownDialect, MarkdownLink } from '../../base/components/Markdown'
import { citationNumber } from '../evidence'
import { useMeetingWorkspaceStore } from '../workspace-store'

/** An answer or a report. "[2]" in it opens the answer's second source. */
export function AnswerText({
  content,
  citations = NONE,
  growing = false,
  className,
}: {
  content: string
  citations?: WorkspaceCitation[]
  growing?: boolean
  className?: string
}) {
  return (
    <Sources value={citations}>
      <div className={classes('answer', className)} aria-busy={growing}>
        <Markdown dialect={withSources}>{content}</Markdown>
      </div>
    </Sources>
  )
}

const NONE: WorkspaceCitation[] = []
const Sources = createContext(NONE)

const CITATION = '#citation-'

/** Sources' numbers, with the full stop behind them: it would otherwise stand alone on the next line. */
const NUMBERS = /(?:\[\d+\])+\p{Po}?/gu

/** "[2]" in words becomes a link. In code, `a[2]` stays what it is. */
const linkNumbers = () => (tree: Root) =>
  findAndReplace(tree, [NUMBERS, cites], { ignore: ['link', 'linkReference'] })

const cites = (numbers: string): PhrasingContent => ({
  type: 'emphasis',
  data: CITES,
  children: numbers.split(/(?<=\])/).map(citation),
})

const CITES = { hName: 'span', hProperties: { className: ['cites'] } }

function citation(value: string): PhrasingContent {
  const text = { type: 'text', value } as const
  const [, number] = /^\[(\d+)\]$/.exec(value) ?? []
  return number ? { type: 'link', url: CITATION + number, children: [text] } : text
}

const withSources = markdownDialect({
  remarkPlugins: [linkNumbers],
  components: {
    a: ({ href = '', children }) => {
      const number = Number(href.startsWith(CITATION) ? href.slice(CITATION.length) : NaN)
      return number >= 0 ? <Cite number={number} /> : <MarkdownLink href={href}>{children}</MarkdownLink>
    },
  },
})

function Cite({ number }: { number: number }) {
  const citations = useContext(Sources)
  const citation =
    citations.find((known, place) => citationNumber(known, place) === number) ?? citations[number - 1]
  const openEvidence = useMeetingWorkspaceStore(state => state.openEvidence)
  const isShown = useMeetingWorkspaceStore(
    ({ evidenceOpen, activeCitation }) =>
      evidenceOpen &&
      citation !== undefined &&
      activeCitation?.id === citation.id &&
      activeCitation?.text === citation.text,
  )
  return (
    <button
      type="button"
      className="cite"
      aria-expanded={isShown}
      onClick={() => citation && openEvidence(citation, citations)}
    >
      [{number}]
    </button>
  )
}
