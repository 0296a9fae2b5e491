/** As a `ref`: what is shown opens with the keyboard in this field. */
export const takeFocus = (field: HTMLElement | null) => field?.focus()

/** Likewise for a form: the first of its fields. */
export const takeFocusWithin = (form: HTMLElement | null) => takeFocus(form?.querySelector('input') ?? null)
