/** Menus and toasts give the focus back themselves when they close. */
const FLOATING = '.menu, [data-sonner-toaster]'
/** Elements that may be given the focus: never a button that deletes something, to which the user hasn't gone. */
const REACHABLE =
  ':is(a[href], button, input, textarea, [tabindex]):not(:disabled, [tabindex="-1"], [class*="-danger"])'

const HEADING = 'main :is(h1, h2)'

/**
 * From a removed part of a message the focus goes on to the field for the next one: whoever uses the mouse doesn't see it
 * and types on, which must neither change another part nor be lost.
 */
const CONVERSATION = '.messages'
const NEXT_MESSAGE = '.composer textarea:not(:disabled)'

/** The element that had the focus last and the elements around it, each with its index among its siblings. */
type Place = { element: Element; index: number }[]
let place: Place = []
/** The same within a list of an open dialog. When the list is gone, the dialog itself takes the focus. */
let placeInDialog: Place = []
let isRingShown = false

/** From now on, when the focused element is removed, the focus goes to its nearest neighbour, not to the page's top. */
export function keepKeyboardPlace(): void {
  document.addEventListener('focusin', () => {
    // Not the event's target: a group that has passed the focus on to an item gets its own event last.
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
    // A button that was disabled while it was busy has lost the focus without an event, and gets it back now.
    const isUsableAgain = changes.some(({ type, target }) => type === 'attributes' && target === had.element)
    if (isVisible(had.element) && !(isUsableAgain && !had.element.matches(':disabled'))) return
    focusNearest(last)
    // Without a heading, another page is still loading: the place is needed until it is there.
    if (last === place && isLost() && headingOfPage()) place = []
  }).observe(document.body, { childList: true, subtree: true, attributeFilter: ['disabled'] })
}

function placeOf(target: Element, end: Element | null): Place {
  const around: Place = []
  for (let element: Element | null = target; element && element !== end; element = element.parentElement)
    around.push({ element, index: [...(element.parentElement?.children ?? [])].indexOf(element) })
  return around
}

/** An element that is hidden with its page keeps the focus until the next frame. */
function isLost(): boolean {
  const { activeElement, body } = document
  return !activeElement || activeElement === body || !isVisible(activeElement)
}

let isReturning = false
/** True while this file moves the focus. The user hasn't moved it, so no tooltip need explain the element. */
export const isKeyboardReturning = (): boolean => isReturning

/** Called when something that covered the page, such as a dialog, has closed. */
export const returnKeyboard = (): void => focusNearest(place)

function focusNearest(last: Place): void {
  isReturning = true
  // For people who use the mouse, the page must not scroll.
  nearestTo(last)?.focus({ preventScroll: !isRingShown })
  isReturning = false
}

/** The element that had the focus last, or what stands in its place now. On another page that is the heading. */
function nearestTo(last: Place): HTMLElement | undefined {
  const left = last.findIndex(({ element }) => isVisible(element) && !element.matches(':disabled'))
  if (left === 0) return last[0]?.element as HTMLElement
  const isOtherPage = left < 0 || last[left]?.element.querySelector('main')
  if (isOtherPage || last[0]?.element.matches(HEADING)) return headingOfPage()
  const nextMessage = last[left]?.element.closest(CONVERSATION) && firstVisible(NEXT_MESSAGE)
  if (nextMessage) return nextMessage
  let index = last[left - 1]?.index ?? 0
  for (const around of last.slice(left)) {
    const there = around.element.children[index]
    const reachable = [...around.element.querySelectorAll<HTMLElement>(REACHABLE)].filter(isVisible)
    const nearest = reachable.find(one => one === there || follows(one, there)) ?? reachable.at(-1)
    if (nearest) return nearest
    index = around.index
  }
  return undefined
}

function headingOfPage(): HTMLElement | undefined {
  const heading = firstVisible(HEADING)
  if (heading) heading.tabIndex = -1
  return heading
}

const firstVisible = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].find(isVisible)
/** False for a removed element, too. One that has no box of its own is seen by what is in it. */
const isVisible = (element: Element) =>
  element.checkVisibility() || getComputedStyle(element).display === 'contents'
const follows = (one: Element, other: Element | undefined) =>
  other !== undefined && (other.compareDocumentPosition(one) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
