/** Whoever begins a talk writes next. */
export const COMPOSER_ID = 'chat-composer'
