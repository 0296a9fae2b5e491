/** Hebrew, Arabic and the other scripts that are read from the right. */
const FROM_THE_RIGHT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/

/** Puts a name between two invisible signs, which keep its direction from the words and signs around it. */
export const isolate = (name: string): string => (FROM_THE_RIGHT.test(name) ? `\u2068${name}\u2069` : name)
