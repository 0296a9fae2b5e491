/** Used as the `ref` of a field: it gets the focus as soon as it is shown. */
export const takeFocus = (field: HTMLElement | null) => field?.focus()

/** Used as the `ref` of a form: its first field gets the focus. */
export const takeFocusWithin = (form: HTMLElement | null) => takeFocus(form?.querySelector('input') ?? null)
