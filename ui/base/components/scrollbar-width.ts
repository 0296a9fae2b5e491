/** Tells the styles how much room a scrollbar takes. On a Mac it may lie over the page and take none. */
export function measureScrollbar(): void {
  const area = document.createElement('div')
  area.style.cssText = 'overflow: auto; scrollbar-gutter: stable'
  document.body.append(area)
  document.documentElement.style.setProperty('--scrollbar', `${area.offsetWidth - area.clientWidth}px`)
  area.remove()
}
