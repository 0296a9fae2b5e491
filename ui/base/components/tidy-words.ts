import type { ChangeEvent, CompositionEvent } from 'react'

type TextField = HTMLInputElement | HTMLTextAreaElement

/**
 * For a field that cuts or changes what is typed. What an input method still turns into a word stays as it is: it is often
 * longer than the word, and if it were changed at each key, it would never become one.
 */
export const tidyWords = (tidy: (text: string) => string, change: (text: string) => void) => ({
  onChange: ({ target, nativeEvent }: ChangeEvent<TextField>) => {
    const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing
    change(isComposing ? target.value : tidy(target.value))
  },
  // No change follows.
  onCompositionEnd: ({ currentTarget }: CompositionEvent<TextField>) => change(tidy(currentTarget.value)),
})

/**
 * For addresses, numbers, keys and lists of them: an Asian input method that is still on types "ｉｍａｐ。ｑｑ。ｃｏｍ：９９３".
 * Names, texts and passwords stay as they were typed.
 */
export const halfWidth = (text: string): string => text.normalize('NFKC').replaceAll('。', '.')

/** The digits of a code. Asian input methods also type wide ones: "１２３４". */
export const digitsOf = (text: string): string => text.normalize('NFKC').replace(/\D/g, '')
