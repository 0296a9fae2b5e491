/** As a `ref`: the screen opens with the keyboard in this field. */
export const takeFocus = (field: HTMLElement | null) => field?.focus()
