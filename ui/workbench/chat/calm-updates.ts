/** Drawing a growing text more often looks no smoother, and would take most of the page's time. */
const SHORTEST_MS = 40

/** `soon` waits a moment and draws all changes at once; `now` draws without waiting. */
export function calmUpdates(draw: () => void): { soon: () => void; now: () => void } {
  let timer: ReturnType<typeof setTimeout> | undefined
  const now = () => {
    clearTimeout(timer)
    timer = undefined
    draw()
  }
  return { soon: () => void (timer ??= setTimeout(now, SHORTEST_MS)), now }
}
