import type { FormEvent, ReactNode } from 'react'

/**
 * A form with one button. Enter in a field does the same as the button, even while that is disabled:
 * the user is then told what is missing.
 */
export function EntryForm({ onEnter, children }: { onEnter: () => unknown; children: ReactNode }) {
  const submit = (event: FormEvent) => {
    event.preventDefault()
    event.stopPropagation() // the captcha's form stands inside the form that has opened it
    onEnter()
  }
  return (
    <form noValidate onSubmit={submit}>
      {children}
      {/* The browser submits a form on Enter only through a button that is enabled. */}
      <input type="submit" hidden />
    </form>
  )
}
