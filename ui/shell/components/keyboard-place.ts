/** These give the keyboard back when they go. */
const FLOATING = '.overlay, .menu, [data-sonner-toaster]'
/** Without what destroys something: nobody has gone there. */
const REACHABLE =
  ':is(a[href], button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"], [class*="-danger"])'

/** What had the keyboard last, and what stands around it up to its screen; each with its number among its neighbours. */
let place: { element: Element; index: number }[] = []
let isRingShown = false

/** From now on the keyboard goes on to the next neighbour when what has it is removed, not to the page's top. */
export function keepKeyboardPlace(): void {
  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof Element) || target.closest(FLOATING)) return
    isRingShown = target.matches(':focus-visible')
    place = []
    for (
      let element: Element | null = target;
      element && element.id !== 'root';
      element = element.parentElement
    )
      place.push({ element, index: [...(element.parentElement?.children ?? [])].indexOf(element) })
  })
  new MutationObserver(() => {
    if (!isRingShown || !isLost() || place[0]?.element.isConnected !== false) return
    returnKeyboard()
    if (isLost()) place = []
  }).observe(document.body, { childList: true, subtree: true })
}

const isLost = () => document.activeElement === document.body

let isReturning = false
/** Nobody has moved the keyboard here: there is no need to explain what it has come to. */
export const isKeyboardReturning = (): boolean => isReturning

/** For what floats above the page, when it goes. */
export function returnKeyboard(): void {
  isReturning = true
  nearestToPlace()?.focus()
  isReturning = false
}

/** What had the keyboard last, or what stands in its place now. Another screen has no such place. */
function nearestToPlace(): HTMLElement | undefined {
  const left = place.findIndex(({ element }) => element.isConnected && !element.matches(':disabled'))
  if (left === 0) return place[0]?.element as HTMLElement
  let index = place[left - 1]?.index ?? 0
  for (const around of left < 0 ? [] : place.slice(left)) {
    const there = around.element.children[index]
    const reachable = [...around.element.querySelectorAll<HTMLElement>(REACHABLE)].filter(isVisible)
    const nearest = reachable.find(one => one === there || follows(one, there)) ?? reachable.at(-1)
    if (nearest) return nearest
    index = around.index
  }
  return undefined
}

const isVisible = (element: Element) => element.checkVisibility()
const follows = (one: Element, other: Element | undefined) =>
  other !== undefined && (other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
