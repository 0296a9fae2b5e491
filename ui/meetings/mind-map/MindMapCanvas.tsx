/*
 * Shows a mind map and keeps its position and zoom in one `view` state, which becomes the CSS
 * transform of the content. Resizing, the wheel, dragging, focus, branch toggles and the toolbar
 * all end in `setView`. The flag `fitted` links them: while it is set, a resize fits the map anew,
 * and dragging or zooming clears it.
 */
import { Minus, Plus } from 'lucide-react'
import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
  type FocusEvent,
  type MouseEvent,
  type PointerEvent,
} from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import {
  canZoomIn,
  canZoomOut,
  fitView,
  MIND_MAP_ZOOM_STEP,
  originalSize,
  wheelZoom,
  zoomBy,
  type MapView,
  type Size,
} from './map-view'
import { FitViewIcon, OriginalSizeIcon } from './icons'
import './mind-map.css'
import type { MindMapNode } from './mind-map-nodes'
import { MindMapRoots } from './MindMapRoots'

/**
 * Exists from the press until the pointer capture is lost. `pointerId` lets `move` ignore other
 * pointers.
 */
interface Drag {
  pointerId: number
  /** The map's position less the pointer's. It stays the same during a drag. */
  x: number
  y: number
}

/** The map in a viewport that is dragged with the pointer and zoomed with Ctrl, Command or Alt and the wheel. */
export function MindMapCanvas({ nodes }: { nodes: MindMapNode[] }) {
  const viewport = useRef<HTMLDivElement>(null)
  const content = useRef<HTMLDivElement>(null)
  const [view, setView] = useState<MapView>({ scale: 1, x: 0, y: 0, fitted: false })
  const [drag, setDrag] = useState<Drag | null>(null)

  // Measures both elements and lets `arrange` work out the view from their sizes.
  const place = (arrange: (viewport: Size, content: Size) => MapView) => {
    if (viewport.current && content.current)
      setView(arrange(innerSize(viewport.current), innerSize(content.current)))
  }

  // A ref, since changing it needs no new render. It turns true at the first layout with a width.
  const isPlaced = useRef(false)
  // The effect below runs once, so a plain closure would keep the first render's `view.fitted`; an
  // effect event reads the latest.
  const adapt = useEffectEvent(() => {
    // While another page is shown, the map has no size.
    if (!viewport.current?.clientWidth) return
    // The first layout centers the map at 100%. Later ones refit a map that is still fitted and
    // leave any other where it is.
    if (!isPlaced.current) place(originalSize)
    else if (view.fitted) place(fitView)
    isPlaced.current = true
  })
  useLayoutEffect(() => {
    adapt() // the watcher's first report would come a frame after the map
    const watcher = new ResizeObserver(() => adapt())
    if (viewport.current) watcher.observe(viewport.current)
    return () => watcher.disconnect()
  }, [])

  useLayoutEffect(() => {
    const element = viewport.current
    const zoom = (event: WheelEvent) => {
      if (!event.ctrlKey && !event.metaKey && !event.altKey) return
      event.preventDefault()
      // Several wheel events may come before the next render. The updater form lets each multiply
      // the scale that the last one left.
      setView(current => zoomBy(current, wheelZoom(event)))
    }
    // React listens passively: its handlers can't keep the page from zooming too.
    element?.addEventListener('wheel', zoom, { passive: false })
    return () => element?.removeEventListener('wheel', zoom)
  }, [])

  const begin = (event: PointerEvent<HTMLDivElement>) => {
    const { pointerId, clientX, clientY, currentTarget, target, button } = event
    // The primary (0) and middle (1) buttons drag. Presses on a toggle or the toolbar are left
    // alone, since capturing the pointer would redirect their events to the viewport.
    if (button > 1 || (target instanceof Element && target.closest('button'))) return
    event.preventDefault()
    // Keeps the moves coming here after the pointer has left the viewport.
    currentTarget.setPointerCapture(pointerId)
    // With the map at 100 and the pointer at 130 this stores -30; once the pointer is at 150,
    // `move` puts the map at 120.
    setDrag({ pointerId, x: view.x - clientX, y: view.y - clientY })
  }
  const move = ({ pointerId, clientX, clientY }: PointerEvent) => {
    if (drag?.pointerId !== pointerId) return
    const x = Math.round(drag.x + clientX)
    const y = Math.round(drag.y + clientY)
    setView(current => ({ ...current, x, y, fitted: false }))
  }

  /** Moves a node that gets the keyboard's focus into view. */
  const reveal = ({ target }: FocusEvent) => {
    const seen = viewport.current?.getBoundingClientRect()
    const { left, right, top, bottom } = target.getBoundingClientRect()
    if (!seen || (left >= seen.left && right <= seen.right && top >= seen.top && bottom <= seen.bottom))
      return
    // Half the difference of the edge sums is the distance between the centers. For a viewport
    // from 0 to 800 and a button from 900 to 920 it is (800 - 1820) / 2 = -510, which puts the
    // button at 390 to 410, in the middle.
    const byX = Math.round((seen.left + seen.right - left - right) / 2)
    const byY = Math.round((seen.top + seen.bottom - top - bottom) / 2)
    setView(current => ({ ...current, x: current.x + byX, y: current.y + byY, fitted: false }))
  }
  /** Hiding or showing a branch moves the whole tree: this moves the clicked button back under the pointer. */
  const holdInPlace = ({ target }: MouseEvent) => {
    const button = target instanceof Element && target.closest('button')
    if (!button) return
    // Measured in the capture phase, before the button's own handler changes the tree. The next
    // frame measures the new place and shifts the map by the difference; `fitted` stays as it was.
    const before = button.getBoundingClientRect()
    requestAnimationFrame(() => {
      const { left, top } = button.getBoundingClientRect()
      const [byX, byY] = [Math.round(before.left - left), Math.round(before.top - top)]
      setView(current => ({ ...current, x: current.x + byX, y: current.y + byY }))
    })
  }

  return (
    <div
      ref={viewport}
      className={drag ? 'map cursor-grabbing touch-none' : 'map touch-none'}
      onPointerDown={begin}
      onPointerMove={move}
      // This event also follows a release and a cancelled gesture.
      onLostPointerCapture={() => setDrag(null)}
    >
      <div
        ref={content}
        className="map-content"
        onFocus={reveal}
        onClickCapture={holdInPlace}
        style={{ transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})` }}
      >
        <MindMapRoots nodes={nodes} />
      </div>
      <MindMapZoomToolbar
        view={view}
        onZoom={factor => setView(zoomBy(view, factor))}
        onToggleFitView={() => place(view.fitted ? originalSize : fitView)}
      />
    </div>
  )
}

/** The element's size before the zoom. */
const innerSize = ({ clientWidth, clientHeight }: HTMLElement): Size => ({
  width: clientWidth,
  height: clientHeight,
})

/**
 * Holds no state of its own. `onZoom` takes a factor and not a scale, so zooming out passes the
 * inverse of the step.
 */
function MindMapZoomToolbar({
  view: { scale, fitted },
  onZoom,
  onToggleFitView,
}: {
  view: MapView
  onZoom: (factor: number) => void
  onToggleFitView: () => void
}) {
  const { t } = useTranslation()
  return (
    <div className="map-tools" role="toolbar" aria-label={t('devices.ipc.mindMapZoomToolbar')}>
      <IconButton
        icon={Minus}
        label={t('devices.ipc.mindMapZoomOut')}
        disabled={!canZoomOut(scale)}
        onClick={() => onZoom(1 / MIND_MAP_ZOOM_STEP)}
      />
      <output aria-live="polite">{Math.round(scale * 100)}%</output>
      <IconButton
        icon={Plus}
        label={t('devices.ipc.mindMapZoomIn')}
        disabled={!canZoomIn(scale)}
        onClick={() => onZoom(MIND_MAP_ZOOM_STEP)}
      />
      <span className="divider" />
      <IconButton
        icon={fitted ? OriginalSizeIcon : FitViewIcon}
        label={t(fitted ? 'devices.ipc.mindMapOriginalSize' : 'devices.ipc.mindMapFitView')}
        onClick={onToggleFitView}
      />
    </div>
  )
}
