import type { ChangeEvent, CompositionEvent } from 'react'

type TextField = HTMLInputElement | HTMLTextAreaElement

/**
 * For a field that cuts or changes what is typed. What an input method still turns into a word stays as it is: it is often
 * longer than the word, and if it were changed at each key, it would never become one.
 */
export const tidyWords = (tidy: (text: string) => string, change: (text: string) => void) => {
  const changeTidied = (field: TextField) => {
    const typed = field.value
    const text = tidy(typed)
    if (text !== typed) {
      const caret = tidy(typed.slice(0, field.selectionEnd ?? typed.length)).length
      // React would write it with the caret at the end, and what is typed next would land there.
      field.value = text
      field.setSelectionRange(caret, caret)
    }
    change(text)
  }
  return {
    onChange: ({ target, nativeEvent }: ChangeEvent<TextField>) => {
      const isComposing = nativeEvent instanceof InputEvent && nativeEvent.isComposing
      if (isComposing) change(target.value)
      else changeTidied(target)
    },
    // No change follows.
    onCompositionEnd: ({ currentTarget }: CompositionEvent<TextField>) => changeTidied(currentTarget),
  }
}

/**
 * For addresses, numbers, keys and lists of them: an Asian input method that is still on types "ｉｍａｐ。ｑｑ。ｃｏｍ：９９３".
 * Names, texts and passwords stay as they were typed.
 */
export const halfWidth = (text: string): string => text.normalize('NFKC').replaceAll('。', '.')

/** The digits of a code. Asian input methods also type wide ones: "１２３４". */
export const digitsOf = (text: string): string => text.normalize('NFKC').replace(/\D/g, '')
