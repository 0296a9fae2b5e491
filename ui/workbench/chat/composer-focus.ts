export const COMPOSER_ID = 'chat-composer'

/** Whoever begins a talk writes next. */
export const focusComposer = (): void => document.getElementById(COMPOSER_ID)?.focus()
