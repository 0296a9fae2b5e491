import { Minus, Plus } from 'lucide-react'
import { memo, useLayoutEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { withLabel } from '../../base/i18n/with-label'
import type { MindMapNode } from './mind-map-nodes'

/** The trees of a mind map, one below the other; each grows to the right. */
export const MindMapRoots = memo(function MindMapRoots({ nodes }: { nodes: MindMapNode[] }) {
  return (
    <div className="grid gap-10">
      {nodes.map((node, index) => (
        <MindMapNodeView key={index} node={node} isRoot />
      ))}
    </div>
  )
})

function MindMapNodeView({ node: { Title, Topic }, isRoot }: { node: MindMapNode; isRoot?: boolean }) {
  const { t } = useTranslation()
  const [expanded, setExpanded] = useState(true)
  const hasChildren = Topic.length > 0
  const Sign = expanded ? Minus : Plus
  return (
    <div className={isRoot ? 'map-node map-root' : 'map-node'}>
      <div className="map-head">
        {hasChildren && (
          <button
            type="button"
            className="map-toggle"
            aria-expanded={expanded}
            aria-label={withLabel(t(expanded ? 'actions.hide' : 'actions.show'), Title)}
            onClick={() => setExpanded(!expanded)}
          >
            <Sign className="icon" />
          </button>
        )}
        <span className="map-label">{Title}</span>
      </div>
      {hasChildren && expanded && (
        <>
          <div className="map-children">
            {Topic.map((child, index) => (
              <div key={index}>
                <MindMapNodeView node={child} />
              </div>
            ))}
          </div>
          <Connectors />
        </>
      )}
    </div>
  )
}

/** The curves from a node's label to its children, drawn anew whenever one of them changes its size. */
function Connectors() {
  const overlay = useRef<SVGSVGElement>(null)
  const [curves, setCurves] = useState('')

  useLayoutEffect(() => {
    const [head, column] = overlay.current?.parentElement?.children ?? []
    if (!(head instanceof HTMLElement) || !(column instanceof HTMLElement)) return undefined
    const children = [...column.children] as HTMLElement[]
    const draw = () => setCurves(children.map(child => curve(head, child)).join(''))
    draw() // the watcher's first report would come a frame after the labels
    const watcher = new ResizeObserver(draw)
    for (const element of [head, ...children]) watcher.observe(element)
    return () => watcher.disconnect()
  }, [])

  return (
    <svg ref={overlay} className="map-lines" aria-hidden>
      <path d={curves} />
    </svg>
  )
}

/** A line from a label to its child, horizontal at both ends, in the map's own pixels, whatever the zoom. */
function curve(head: HTMLElement, child: HTMLElement): string {
  const startX = head.offsetLeft + head.offsetWidth
  const startY = head.offsetTop + head.offsetHeight / 2
  const endX = child.offsetLeft
  const endY = child.offsetTop + child.offsetHeight / 2
  const width = endX - startX
  const leave = startX + Math.max(28, 0.38 * width)
  const arrive = endX - Math.max(18, 0.22 * width)
  return `M${startX} ${startY}C${leave} ${startY} ${arrive} ${endY} ${endX} ${endY}`
}
