import { expect, test, vi } from 'vitest'
import '../cloud/fake-page'
import { getTranslator, i18n } from './i18n'
import { LOCALE_LOADERS, switchUiLanguage, type LocaleModule } from './switch-language'

const cancel = (text: string): LocaleModule => ({ default: { common: { actions: { cancel: text } } } })

test('a language that loads slowly does not overtake a newer choice', async () => {
  let answerGerman: (module: LocaleModule) => void = () => {}
  LOCALE_LOADERS.de = () => new Promise(resolve => (answerGerman = resolve))
  LOCALE_LOADERS.fr = async () => cancel('Annuler')
  const translate = getTranslator()

  const first = switchUiLanguage('de')
  await switchUiLanguage('fr')
  answerGerman(cancel('Abbrechen'))
  await first

  expect(i18n.language).toBe('fr')
  // The translator was made while the page was English.
  expect(translate('actions.cancel')).toBe('Annuler')
  expect(translate('actions.save')).toBe('Save')
})

test('one import serves every request; a failed one is tried again', async () => {
  const load = vi.fn<() => Promise<LocaleModule>>().mockRejectedValueOnce(new Error('offline'))
  load.mockResolvedValue(cancel('Cancelar'))
  LOCALE_LOADERS.es = load

  await Promise.all([switchUiLanguage('es'), switchUiLanguage('es-MX')])
  expect(load).toHaveBeenCalledTimes(1)
  expect(i18n.t('actions.cancel')).toBe('Cancel')

  await switchUiLanguage('es')
  expect(i18n.t('actions.cancel')).toBe('Cancelar')
})
