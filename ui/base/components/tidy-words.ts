import type { ChangeEvent, CompositionEvent } from 'react'

/**
 * For a field that cuts what is typed, or drops some of its letters. What an input method still turns into a word stays as
 * it is: it is often longer than the word, and if it were changed at each key, it would never become one.
 */
export const tidyWords = (tidy: (text: string) => string, change: (text: string) => void) => ({
  onChange: ({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) => {
    const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing
    change(isComposing ? target.value : tidy(target.value))
  },
  // No change follows.
  onCompositionEnd: ({ currentTarget }: CompositionEvent<HTMLInputElement>) =>
    change(tidy(currentTarget.value)),
})

/** The digits of a code. Asian input methods also type wide ones: "１２３４". */
export const digitsOf = (text: string): string => text.normalize('NFKC').replace(/\D/g, '')
