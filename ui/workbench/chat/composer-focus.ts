export const COMPOSER_ID = 'chat-composer'

/** To be called when a talk begins, since the user writes next. */
export const focusComposer = (): void => document.getElementById(COMPOSER_ID)?.focus()
