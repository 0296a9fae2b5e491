/** The message of a caught error. JavaScript can throw any value, so others are turned into text. */
export const errorText = (error: unknown): string => (error instanceof Error ? error.message : String(error))
