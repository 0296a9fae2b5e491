import { useEffect, useEffectEvent, type RefObject } from 'react'

/**
 * A list that draws only the rows near its visible part needs help with a long selection. These are the indexes of the
 * rows in which it begins and ends: the browser would forget them if they were gone.
 */
export function selectionEnds(list: HTMLElement | null): number[] {
  const { first, last } = findSelection(list) ?? {}
  return [first, last].flatMap(row => (row ? indexOf(row) : []))
}

/** Copies a selection whole, though the browser sees only drawn rows. `textOf` answers what is copied of a row. */
export function useWholeCopies(
  list: RefObject<HTMLElement | null>,
  count: number,
  textOf: (index: number) => string,
): void {
  const copy = useEffectEvent((event: ClipboardEvent) => {
    const selection = findSelection(list.current)
    if (!selection || selection.range.collapsed) return
    const { area, range, first, last } = selection
    const start = first ? indexOf(first) : -1
    const end = last ? indexOf(last) : count
    const between = Array.from({ length: Math.max(end - start - 1, 0) }, (_, index) => start + 1 + index)
    const drawn = new Set([...area.querySelectorAll<HTMLElement>(ROW)].map(indexOf))
    if (between.every(index => drawn.has(index))) return

    const opening = range.cloneRange()
    opening.setEnd(first ?? area, first?.childNodes.length ?? 0)
    const closing = range.cloneRange()
    closing.setStart(last ?? area, last ? 0 : area.childNodes.length)
    const text = [textIn(opening), ...between.map(textOf), textIn(closing)].join('\n')
    event.clipboardData?.setData('text/plain', text)
    event.preventDefault()
  })
  useEffect(() => {
    const listen = (event: ClipboardEvent) => copy(event)
    document.addEventListener('copy', listen)
    return () => document.removeEventListener('copy', listen)
  }, [])
}

const ROW = '[data-index]'
const indexOf = (row: HTMLElement) => Number(row.dataset['index'])

/** The selection, if it reaches into the list, and the rows in which it begins and ends; it may do so elsewhere. */
function findSelection(area: HTMLElement | null) {
  const selection = getSelection()
  if (!area || !selection?.rangeCount || !selection.containsNode(area, true)) return undefined
  const range = selection.getRangeAt(0)
  const rowAt = (node: Node) => {
    const row = (node instanceof Element ? node : node.parentElement)?.closest<HTMLElement>(ROW)
    return row && area.contains(row) ? row : undefined
  }
  return { area, range, first: rowAt(range.startContainer), last: rowAt(range.endContainer) }
}

/** The text that the browser would copy of this part of the page. Only a selection tells it, with its line breaks. */
function textIn(part: Range): string {
  const selection = getSelection()
  if (!selection) return ''
  const { anchorNode, anchorOffset, focusNode, focusOffset } = selection
  selection.setBaseAndExtent(part.startContainer, part.startOffset, part.endContainer, part.endOffset)
  const text = selection.toString()
  if (anchorNode && focusNode) selection.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset)
  return text
}
