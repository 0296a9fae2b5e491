/** A dialog's form, and fields that stand in a dialog without one. The dialog that sets up a meeting stays on any page. */
const FORM = '.dialog form, .dialog:not(.new-meeting) .input :read-write:not([type="search"])'

/** While a form is open, nothing but the user's answer to it turns the page below: what was typed would go with the page. */
export const isFormOpen = (): boolean => document.querySelector(FORM) !== null
