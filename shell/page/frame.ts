/** Window managers animate a change, and positions are wrong until that has ended. */
const REST_MS = 300

/**
 * On a screen each window has the system's frame, so the page's own title bar and buttons are hidden. The page sees
 * most of what a person does by means of the frame or the taskbar, and `tellChange` is called after it.
 */
export function adaptToFrame(tellChange: () => void): void {
  const style = new CSSStyleSheet()
  style.replaceSync(`
    :root { --titlebar: 0px !important }
    .titlebar, .window-controls { display: none !important }
  `)
  document.adoptedStyleSheets.push(style)

  let rest: ReturnType<typeof setTimeout>
  const tellLater = () => {
    clearTimeout(rest)
    rest = setTimeout(tellChange, REST_MS)
  }
  for (const event of ['focus', 'blur', 'resize', 'visibilitychange']) addEventListener(event, tellLater)
  // The pointer returns from outside, perhaps after it has moved the window.
  addEventListener('mouseover', event => !event.relatedTarget && tellLater())
}
