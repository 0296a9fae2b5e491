/** These give the keyboard back when they go, as a dialog does. */
const FLOATING = '.menu, [data-sonner-toaster]'
/** Without what destroys something: nobody has gone there. */
const REACHABLE =
  ':is(a[href], button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"], [class*="-danger"])'

const HEADING = 'main :is(h1, h2)'

/** What was said before isn't next to what has just been asked for: from a message the keyboard goes on behind them all. */
const CONVERSATION = '.messages'

/** What had the keyboard last, and what stands around it up to its screen; each with its number among its neighbours. */
type Place = { element: Element; index: number }[]
let place: Place = []
/** The same in a list of the dialog above it. When the list is gone, the dialog itself has the keyboard. */
let placeInDialog: Place = []
let isRingShown = false

/** From now on the keyboard goes on to the next neighbour when what has it is removed, not to the page's top. */
export function keepKeyboardPlace(): void {
  document.addEventListener('focusin', () => {
    // Not the event's target: a group that has handed the keyboard on is told last.
    const target = document.activeElement
    if (!target || target.closest(FLOATING)) return
    isRingShown = target.matches(':focus-visible')
    const isInDialog = target.closest('.overlay') !== null
    const list = isInDialog && target.closest('ul')
    placeInDialog = list ? placeOf(target, list.parentElement) : []
    if (!isInDialog) place = placeOf(target, document.getElementById('root'))
  })
  new MutationObserver(changes => {
    const last = placeInDialog.at(-1)?.element.isConnected ? placeInDialog : place
    const [had] = last
    if (!isRingShown || !isLost() || !had) return
    // One that was disabled while it was busy has lost the keyboard without a word.
    const isUsableAgain = changes.some(({ type, target }) => type === 'attributes' && target === had.element)
    if (had.element.isConnected && !(isUsableAgain && !had.element.matches(':disabled'))) return
    focusNearest(last)
    // Without a heading, another page is still loading.
    if (last === place && isLost() && headingOfPage()) place = []
  }).observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}

function placeOf(target: Element, end: Element | null): Place {
  const around: Place = []
  for (let element: Element | null = target; element && element !== end; element = element.parentElement)
    around.push({ element, index: [...(element.parentElement?.children ?? [])].indexOf(element) })
  return around
}

const isLost = () => document.activeElement === document.body

let isReturning = false
/** Nobody has moved the keyboard here: there is no need to explain what it has come to. */
export const isKeyboardReturning = (): boolean => isReturning

/** For what floats above the page, when it goes. */
export const returnKeyboard = (): void => focusNearest(place)

function focusNearest(last: Place): void {
  isReturning = true
  // Who points with the mouse keeps what they see.
  nearestTo(last)?.focus({ preventScroll: !isRingShown })
  isReturning = false
}

/** What had the keyboard last, or what stands in its place now. Another page has no such place: it is read from its heading on. */
function nearestTo(last: Place): HTMLElement | undefined {
  const left = last.findIndex(({ element }) => element.isConnected && !element.matches(':disabled'))
  if (left === 0) return last[0]?.element as HTMLElement
  const isOtherPage = left < 0 || last[left]?.element.querySelector('main')
  if (isOtherPage || last[0]?.element.matches(HEADING)) return headingOfPage()
  let index = last[left - 1]?.index ?? 0
  let conversation: Element | undefined
  for (const around of last.slice(left)) {
    if (around.element.matches(CONVERSATION)) conversation = around.element
    const there = around.element.children[index]
    const reachable = [...around.element.querySelectorAll<HTMLElement>(REACHABLE)].filter(
      one => isVisible(one) && !conversation?.contains(one),
    )
    const nearest = reachable.find(one => one === there || follows(one, there)) ?? reachable.at(-1)
    if (nearest) return nearest
    index = around.index
  }
  return undefined
}

function headingOfPage(): HTMLElement | undefined {
  const heading = [...document.querySelectorAll<HTMLElement>(HEADING)].find(isVisible)
  if (heading) heading.tabIndex = -1
  return heading
}

const isVisible = (element: Element) => element.checkVisibility()
const follows = (one: Element, other: Element | undefined) =>
  other !== undefined && (other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
