import type { english } from './en/dictionary'

export type English = typeof english

type PluralForm = 'one' | 'few' | 'many' | 'other'
/** `pages` for `pages_one`. */
type WithoutForm<Key> = Key extends `${infer Word}_${PluralForm}` ? Word : Key
type TextKey<Group> = { [Key in keyof Group]: Group[Key] extends string ? Key : never }[keyof Group] & string

/**
 * A group of English texts in another language. What it lacks shows in English.
 * A text that a number changes has a key for each form that the language needs, or one for all of them.
 */
export type Translated<Group> = {
  [Key in keyof Group]?: Group[Key] extends string
    ? string
    : Group[Key] extends string[]
      ? string[]
      : Translated<Group[Key]>
} & { [Key in `${WithoutForm<TextKey<Group>>}${'' | `_${PluralForm}`}`]?: string }
