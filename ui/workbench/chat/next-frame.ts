/** Calls of `draw` within one frame become one, before the frame is drawn; `now` draws at once instead. */
export function oncePerFrame(draw: () => void): { soon: () => void; now: () => void } {
  let frame = 0
  const now = () => {
    cancelAnimationFrame(frame)
    frame = 0
    draw()
  }
  return { soon: () => void (frame ||= requestAnimationFrame(now)), now }
}
