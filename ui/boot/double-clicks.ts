/** What does something when it is pressed. */
const CONTROL = 'a, button, input, textarea, summary, [role^=menuitem], [role=option]'
/** The layer around a dialog or a picture: a press on it, not on what it holds, closes that. */
const LAYER = '.overlay'

interface Press {
  control: Element
  /** "Send" becomes "Stop" in the same element. */
  name: string | null
}

/**
 * From now on, the second half of a double click doesn't press what has taken the first one's place: a control of the
 * dialog that has opened, the next row of a list, "Stop" after "Send". The same control can be pressed as fast as one likes.
 */
export function ignoreStraySecondClicks(): void {
  let present: Press | undefined
  let earlier: Press | undefined
  const remember = ({ target }: Event) => {
    earlier = present
    present = pressOn(target)
  }
  const ignoreStray = (event: MouseEvent) => {
    // `detail` counts the clicks at one point. It is 0 for the keyboard and screen readers. Whoever goes on after the
    // second click means it, as when several files are removed one after the other.
    // Whoever has just missed a button may press it at once: a press on a bare place leaves no `earlier`.
    if (event.detail !== 2 || !earlier) return
    const press = pressOn(event.target)
    if (press?.control === earlier.control && press.name === earlier.name) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const early = { capture: true }
  // Unlike "mousedown", this event also comes from disabled buttons and from those that open a menu.
  window.addEventListener('pointerdown', remember, early)
  // Tabs and the layer around a dialog act on "mousedown", which also moves the focus.
  window.addEventListener('mousedown', ignoreStray, early)
  window.addEventListener('click', ignoreStray, early)
  // On macOS, the click that brings the window back to the front is counted, too, but the page isn't told of it.
  window.addEventListener('blur', () => (present = undefined))
}

function pressOn(target: EventTarget | null): Press | undefined {
  if (!(target instanceof Element)) return undefined
  // A click on a label is followed by one on its field.
  const field = target.closest('label')?.control
  const control = field ?? (target.matches(LAYER) ? target : target.closest(CONTROL))
  return control ? { control, name: control.ariaLabel ?? control.textContent } : undefined
}
