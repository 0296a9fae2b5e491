/** Asks the service process about each key stroke whether the page may have it. */
export function askAboutKeys(secret: string): void {
  const ask = (event: KeyboardEvent) => {
    // Plain typing is never held back, and each question costs about 3 ms.
    if (!event.ctrlKey && !event.metaKey && !event.altKey && !/^F\d+$/.test(event.key)) return
    const question = new XMLHttpRequest()
    question.open('POST', `/__shell/key?secret=${secret}`, false)
    question.send(
      JSON.stringify({
        type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
        key: event.key,
        code: event.code,
        control: event.ctrlKey,
        meta: event.metaKey,
        alt: event.altKey,
        shift: event.shiftKey,
        isAutoRepeat: event.repeat,
      }),
    )
    if (question.responseText !== 'swallow') return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('keydown', ask, true)
  addEventListener('keyup', ask, true)
}
