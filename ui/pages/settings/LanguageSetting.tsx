import { useTranslation } from 'react-i18next'
import { Choices } from '../../base/components/Choices'
import { Setting } from '../../base/components/Page'
import { LANGUAGE_OPTIONS } from '../../base/i18n/language-options'
import { useSettingsStore } from '../../base/stores/settings-store'

const FOLLOW_SYSTEM = 'system'

/** `offersSystem` adds the option to follow the system. Without it, the present language is shown as chosen. */
export function LanguageSetting({ offersSystem = false }: { offersSystem?: boolean }) {
  const { t } = useTranslation('settings')
  const chosen = useSettingsStore(state =>
    offersSystem && !state.languageManuallySet ? FOLLOW_SYSTEM : state.language,
  )
  const { setLanguage, resetLanguageToSystem } = useSettingsStore.getState()
  const languages = LANGUAGE_OPTIONS.map(({ code, label }) => ({ value: code, label }))
  const system = { value: FOLLOW_SYSTEM, label: t('appearance.followSystem') }
  return (
    <Setting title={t('appearance.language')}>
      <Choices
        label={t('appearance.language')}
        value={chosen}
        options={offersSystem ? [...languages, system] : languages}
        onChange={choice => (choice === FOLLOW_SYSTEM ? void resetLanguageToSystem() : setLanguage(choice))}
      />
    </Setting>
  )
}
