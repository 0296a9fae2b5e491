import type { FormEvent, ReactNode } from 'react'

/**
 * Fields with one button that sends them. Enter in a field does the same as the button,
 * also while that is disabled: the user then reads what is missing.
 */
export function EntryForm({ onEnter, children }: { onEnter: () => unknown; children: ReactNode }) {
  const submit = (event: FormEvent) => {
    event.preventDefault()
    event.stopPropagation() // the picture check stands inside the form that asks for it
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
