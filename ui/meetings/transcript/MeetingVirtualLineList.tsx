import {
  defaultRangeExtractor,
  observeElementOffset,
  observeElementRect,
  useVirtualizer,
} from '@tanstack/react-virtual'
import { useEffectEvent, useLayoutEffect, useRef, type ReactNode } from 'react'
import { classes } from '../../base/components/classes'
import { selectionEnds, useWholeCopies } from './long-selection'

/** Rows drawn beyond each end of the visible part. */
const OVERSCAN = 10
const PADDING = { paddingStart: 20, paddingEnd: 28 }

/** A list of any length that scrolls like a short one: only the rows in view exist, and the ends of a selection. */
export function MeetingVirtualLineList<Line extends { id: string }>({
  lines,
  estimatedRowHeight,
  gap = 16,
  active = true,
  startsAtEnd = false,
  className,
  renderRow,
  textOf,
  ...scroller
}: {
  lines: readonly Line[]
  /** Height in pixels, with the gap, of rows that haven't been drawn yet. */
  estimatedRowHeight: number
  /** Pixels below each row. */
  gap?: number
  /** False while the list is hidden: it has no rows then. */
  active?: boolean
  /** Whether the last line is shown first. */
  startsAtEnd?: boolean
  id?: string
  className?: string
  renderRow: (line: Line) => ReactNode
  /** What is copied of a line that isn't drawn. */
  textOf: (line: Line) => string
}) {
  const scrollArea = useRef<HTMLDivElement>(null)
  useWholeCopies(scrollArea, active ? lines.length : 0, index => {
    const line = lines[index]
    return line ? textOf(line) : ''
  })
  // oxlint-disable-next-line react/incompatible-library -- it warns of a compiler that we don't use
  const rows = useVirtualizer({
    count: lines.length,
    getScrollElement: () => scrollArea.current,
    estimateSize: () => estimatedRowHeight,
    // Another transcript has the same ids and other heights, but rarely as many lines.
    getItemKey: index => `${lines.length} ${lines[index]?.id}`,
    overscan: OVERSCAN,
    rangeExtractor: range => {
      const ends = selectionEnds(scrollArea.current).filter(index => index < range.count)
      return [...new Set([...defaultRangeExtractor(range), ...ends])].toSorted((a, b) => a - b)
    },
    // A hidden list measures nothing: it keeps its heights, and with them the reader's place.
    useCachedMeasurements: !active,
    // The end of a scroll is reported late. A list that was hidden meanwhile would report its top.
    observeElementOffset: (list, report) =>
      observeElementOffset(list, (...place) => {
        if (scrollArea.current?.clientHeight) report(...place)
      }),
    // Until it is measured, the list counts as high as the window, and while hidden as high as before: its rows are
    // there as soon as it is shown.
    initialRect: { width: 0, height: window.innerHeight },
    observeElementRect: (list, report) =>
      observeElementRect(list, size => {
        if (size.height > 0) report(size)
      }),
    // Rows are moved as soon as their heights have changed, before anybody sees them over each other.
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
    ...PADDING,
  })

  const showEnd = useEffectEvent(() => {
    if (startsAtEnd) rows.scrollToEnd()
  })
  useLayoutEffect(() => showEnd(), [])

  const drawn = active ? rows.getVirtualItems() : []
  return (
    // Without this role a screen reader would read out the whole text when the list gets the keyboard's focus.
    <div {...scroller} ref={scrollArea} role="document" className={classes('scroll', className)}>
      <div ref={rows.containerRef} className="column relative @container">
        {drawn.map(({ key, index }) => {
          const line = lines[index]
          return (
            line && (
              <div
                key={key}
                ref={rows.measureElement}
                data-index={index}
                className="absolute inset-x-0"
                style={{ paddingBottom: gap }}
              >
                {renderRow(line)}
              </div>
            )
          )
        })}
      </div>
    </div>
  )
}
