/*
 * Swaps entries of LOCALE_LOADERS for controlled fakes to check that the latest language choice
 * wins and that a failed load can be repeated. Both tests share one i18n instance and the loaders
 * stay replaced, so each test uses languages of its own.
 */
import { expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { english, type Dictionary } from './dictionary'
import { getTranslator, i18n } from './i18n'
import { LOCALE_LOADERS, switchUiLanguage } from './switch-language'

const cancel = (text: string): Dictionary => ({
  ...english,
  common: { ...english.common, actions: { cancel: text } },
})

test('a language that loads slowly does not overtake a newer choice', async () => {
  let answerGerman: (texts: Dictionary) => void = () => {}
  LOCALE_LOADERS.de = () => new Promise(resolve => (answerGerman = resolve))
  LOCALE_LOADERS.fr = async () => cancel('Annuler')
  const translate = getTranslator()

  // The loader is called before the first await, so answerGerman already holds the resolver when
  // this returns.
  const first = switchUiLanguage('de')
  await switchUiLanguage('fr')
  answerGerman(cancel('Abbrechen'))
  await first

  expect(i18n.language).toBe('fr')
  // The translator was made while the page was English.
  expect(translate('actions.cancel')).toBe('Annuler')
  // The fake French texts hold only cancel, so save falls back to English.
  expect(translate('actions.save')).toBe('Save')
})

test('one import serves every request; a failed one is tried again', async () => {
  const load = vi.fn<() => Promise<Dictionary>>().mockRejectedValueOnce(new Error('offline'))
  load.mockResolvedValue(cancel('Cancelar'))
  LOCALE_LOADERS.es = load

  await Promise.all([switchUiLanguage('es'), switchUiLanguage('es-MX')])
  expect(load).toHaveBeenCalledTimes(1)
  expect(i18n.t('actions.cancel')).toBe('Cancel')

  // The failure left es neither pending nor loaded, so the loader runs again and now resolves.
  await switchUiLanguage('es')
  expect(i18n.t('actions.cancel')).toBe('Cancelar')
})
