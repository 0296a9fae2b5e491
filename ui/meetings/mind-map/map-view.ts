const MIND_MAP_MIN_SCALE = 0.35
const MIND_MAP_MAX_SCALE = 2.75
export const MIND_MAP_ZOOM_STEP = 1.15
const FIT_MARGIN = 48
/** Pixels at the lower end of the viewport that the zoom buttons cover. */
const TOOLBAR_HEIGHT = 48
/** Zoom for each pixel that the wheel turns. */
const WHEEL_RATE = 0.0018
const WHEEL_LINE_PIXELS = 16

/** Which part of the map is seen, and how large. */
export interface MapView {
  scale: number
  /** Where the map's top left corner lies in the viewport. */
  x: number
  y: number
  /** The whole map was fitted into the viewport, and nothing has been moved since. */
  fitted: boolean
}

export interface Size {
  width: number
  height: number
}

const clampMindMapScale = (scale: number): number =>
  Math.min(MIND_MAP_MAX_SCALE, Math.max(MIND_MAP_MIN_SCALE, scale))

export const canZoomOut = (scale: number): boolean => scale > MIND_MAP_MIN_SCALE + 1e-6
export const canZoomIn = (scale: number): boolean => scale < MIND_MAP_MAX_SCALE - 1e-6

export const zoomBy = (view: MapView, factor: number): MapView => ({
  ...view,
  scale: clampMindMapScale(view.scale * factor),
  fitted: false,
})

export function wheelZoom({ deltaY, deltaMode }: Pick<WheelEvent, 'deltaY' | 'deltaMode'>): number {
  const inLines = deltaMode === 1
  return Math.exp(-WHEEL_RATE * deltaY * (inLines ? WHEEL_LINE_PIXELS : 1))
}

const aboveToolbar = ({ width, height }: Size): Size => ({ width, height: height - TOOLBAR_HEIGHT })

const centered = (free: Size, content: Size, scale: number) => ({
  scale,
  x: Math.round((free.width - content.width * scale) / 2),
  y: Math.round((free.height - content.height * scale) / 2),
})

export const originalSize = (viewport: Size, content: Size): MapView => ({
  ...centered(aboveToolbar(viewport), content, 1),
  fitted: false,
})

export function fitView(viewport: Size, content: Size): MapView {
  const free = aboveToolbar(viewport)
  const room = (space: number, taken: number) => Math.max(1, space - FIT_MARGIN) / Math.max(1, taken)
  const scale = Math.min(room(free.width, content.width), room(free.height, content.height))
  return { ...centered(free, content, clampMindMapScale(scale)), fitted: true }
}
