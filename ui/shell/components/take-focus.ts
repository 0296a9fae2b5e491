/** As a `ref`: what is shown opens with the keyboard in this field. */
export const takeFocus = (field: HTMLElement | null) => field?.focus()
