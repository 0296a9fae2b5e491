/** These give the keyboard back when they go. */
const FLOATING = '.overlay, .menu, [data-sonner-toaster]'
/** Without what destroys something: nobody has gone there. */
const REACHABLE =
  ':is(a[href], button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"], [class*="-danger"])'

/** What had the keyboard last and all around it, up to its screen, each with its number among its neighbours. */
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
  const level = place.findIndex(({ element }) => element.isConnected)
  if (level === 0) return place[0]?.element as HTMLElement
  for (const [above, { element }] of place.entries()) {
    if (level < 0 || above < level) continue
    const there = element.children[place[above - 1]?.index ?? 0]
    const reachable = [...element.querySelectorAll<HTMLElement>(REACHABLE)].filter(one =>
      one.checkVisibility(),
    )
    const next = reachable.find(one => one === there || follows(one, there))
    if (next ?? reachable.length > 0) return next ?? reachable.at(-1)
  }
  return undefined
}

const follows = (one: Element, other: Element | undefined) =>
  other !== undefined && (other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
