/**
 * Hands the address of each window that the page wants to open to the application. Chromium itself would show a whole
 * browser for a moment, and fetch an address that the user's own browser is about to fetch.
 */
export function handOverNewWindows(handOver: (address: string) => void): void {
  const open = window.open.bind(window)
  window.open = (address = '', ...rest) => {
    const { href, pathname } = new URL(address, location.href)
    if (pathname.startsWith('/__shell/')) return open(href, ...rest) // a window that the application has asked for
    handOver(href)
    return null
  }
  addEventListener('click', event => {
    const link = (event.target as Element).closest<HTMLAnchorElement>('a[target="_blank"]')
    if (!link || event.defaultPrevented) return
    event.preventDefault()
    handOver(link.href)
  })
}
