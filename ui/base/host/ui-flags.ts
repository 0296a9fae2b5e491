/** Developer switches in the page's storage; each is on only while its value is "1". */
type UiFlag =
  | 'pendrix:gateway-ws-diagnostic'
  | 'pendrix:api-log'
  | 'pendrix:allow-localhost-fallback'
  | 'pendrix:allow-sse-fallback'

export function isFlagOn(flag: UiFlag): boolean {
  try {
    return localStorage.getItem(flag) === '1'
  } catch {
    return false // storage may be forbidden to the page
  }
}

export function setFlag(flag: UiFlag, on: boolean): void {
  try {
    if (on) localStorage.setItem(flag, '1')
    else localStorage.removeItem(flag)
  } catch {
    // a developer switch isn't worth an error
  }
}
