/** Text that grows more often looks no smoother, and drawing it would take most of the page's time. */
const SHORTEST_MS = 40

/** `soon` draws once for all that happens in a moment; `now` doesn't wait for it. */
export function calmUpdates(draw: () => void): { soon: () => void; now: () => void } {
  let timer: ReturnType<typeof setTimeout> | undefined
  const now = () => {
    clearTimeout(timer)
    timer = undefined
    draw()
  }
  return { soon: () => void (timer ??= setTimeout(now, SHORTEST_MS)), now }
}
