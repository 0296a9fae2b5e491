import { expect, test } from 'vitest'
import '../cloud/fake-page'
import { english } from './dictionary'
import { keepFrenchSigns } from './french-signs'
import { keepRussianWords } from './russian-words'
import { LOCALE_LOADERS } from './switch-language'

type Text = string | string[]
type Texts = { [key: string]: Text | Texts }

/** Every text with its path, such as `skills.filter.all`. */
const list = (texts: Texts, path = ''): [path: string, text: Text][] =>
  Object.entries(texts).flatMap(([key, text]) =>
    typeof text === 'string' || Array.isArray(text)
      ? [[path + key, text] as [string, Text]]
      : list(text, `${path}${key}.`),
  )

const PLURAL_FORM = /_(one|few|many|other)$/
const withoutForm = (path: string) => path.replace(PLURAL_FORM, '')

/** What a text and its translations must have in common. The singular needn't contain the number. */
function shapeOf([path, text]: [string, Text]): string {
  if (Array.isArray(text)) return `${text.filter(Boolean).length} lines`
  const places = text.match(/{{\w+}}/g) ?? []
  const number = path.endsWith('_one') ? ['{{count}}'] : []
  return text && `text ${[...new Set([...places, ...number])].sort().join(' ')}`
}

/** Addresses of documents, for which a language may have none of its own. */
const staysEnglish = (path: string) => path.endsWith('.docsUrl')

const shapes = new Map(list(english).map(([path, text]) => [withoutForm(path), shapeOf([path, text])]))

test.each(Object.entries(LOCALE_LOADERS))('the texts for "%s" fit the English ones', async (code, load) => {
  const texts = list((await load()) as Texts)
  const paths = new Set(texts.map(([path]) => path))
  const spoken = new Set(texts.map(([path]) => withoutForm(path)))
  const forms = new Intl.PluralRules(code).resolvedOptions().pluralCategories

  const missing = [...shapes.keys()].filter(path => !spoken.has(path) && !staysEnglish(path))
  const misshapen = texts.filter(text => shapeOf(text) !== shapes.get(withoutForm(text[0])))
  const numbersWithoutText = [...spoken].flatMap(path =>
    paths.has(path) ? [] : forms.map(form => `${path}_${form}`).filter(form => !paths.has(form)),
  )
  expect({ missing, misshapen, numbersWithoutText }).toEqual({
    missing: [],
    misshapen: [],
    numbersWithoutText: [],
  })
})

test('French lines don’t break before a sign such as a colon', () => {
  const said = { a: 'Renommer « {{name}} » ?', b: [' :', 'Erreur: {{error}}', 'https://a -> b'] }
  expect(keepFrenchSigns(said)).toEqual({
    a: 'Renommer «\u00a0{{name}}\u00a0»\u00a0?',
    b: ['\u00a0:', 'Erreur: {{error}}', 'https://a -> b'],
  })
})

test('Russian lines don’t end with a short word', () => {
  const said = {
    a: 'В файле — и в "{{name}}"',
    b: [' и ', 'Место, время: {{error}}', 'у нас', '{{count}} шагов за 7 дней'],
  }
  expect(keepRussianWords(said)).toEqual({
    a: 'В\u00a0файле\u00a0— и\u00a0в\u00a0"{{name}}"',
    b: [' и ', 'Место, время: {{error}}', 'у\u00a0нас', '{{count}}\u00a0шагов за\u00a07\u00a0дней'],
  })
})
