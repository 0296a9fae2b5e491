import type * as english from './en'

/** The English texts, by the names that their files give them. */
export type English = typeof english

type PluralForm = 'one' | 'few' | 'many' | 'other'
/** The key without its plural form: `pages` for `pages_one`. */
type WithoutForm<Key> = Key extends `${infer Word}_${PluralForm}` ? Word : Key
type TextKey<Group> = { [Key in keyof Group]: Group[Key] extends string ? Key : never }[keyof Group] & string

/**
 * A group of English texts in another language. Missing texts show in English.
 * A text with a number has one key for each plural form of the language, or a single key for all of them.
 */
export type Translated<Group> = {
  [Key in keyof Group]?: Group[Key] extends string
    ? string
    : Group[Key] extends string[]
      ? string[]
      : Translated<Group[Key]>
} & { [Key in `${WithoutForm<TextKey<Group>>}${'' | `_${PluralForm}`}`]?: string }
