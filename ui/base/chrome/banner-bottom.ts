/** Where the offline banner ends, in pixels from the top of the window; 0 while there is none. Toasts start below it. */
let bottom = 0
const listeners = new Set<() => void>()

export function setOfflineBannerBottom(pixels: number): void {
  if (pixels === bottom) return
  bottom = pixels
  for (const listener of listeners) listener()
}

export function getOfflineBannerBottom(): number {
  return bottom
}

export function subscribeOfflineBannerBottom(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
