/**
 * Tells the styles how much room a scrollbar takes. That changes while the page is open: on a Mac scrollbars lie over
 * the page until a mouse is plugged in, and an enlarged page has less room for theirs.
 */
export function measureScrollbar(): void {
  const area = document.createElement('div')
  area.style.cssText =
    'position: fixed; width: 100px; visibility: hidden; overflow: auto; scrollbar-gutter: stable'
  const content = area.appendChild(document.createElement('div'))
  document.body.append(area)
  new ResizeObserver(([change]) => {
    const room = 100 - (change?.contentRect.width ?? 100)
    document.documentElement.style.setProperty('--scrollbar', `${room}px`)
  }).observe(content)
}
