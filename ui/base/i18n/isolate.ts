/** A text whose first letter belongs to Hebrew, Arabic or another script that is read from the right. */
const FROM_THE_RIGHT = /^\P{L}*[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u

/**
 * Puts a name between two invisible signs, which keep its direction from the words and signs around it. Folders, which
 * people copy out of a sentence, begin with a Latin letter and stay as they are.
 */
export const isolate = (name: string): string => (FROM_THE_RIGHT.test(name) ? `\u2068${name}\u2069` : name)

/** A text as people type it, to find it in a list. */
export const withoutSigns = (text: string): string => text.replace(/[\u2068\u2069]/g, '')
