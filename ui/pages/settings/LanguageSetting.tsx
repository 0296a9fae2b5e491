import { useTranslation } from 'react-i18next'
import { Choices } from '../../shell/components/Choices'
import { Setting } from '../../shell/components/Page'
import { LANGUAGE_OPTIONS } from '../../shell/i18n/language-options'
import { useSettingsStore } from '../../shell/stores/settings-store'

const FOLLOW_SYSTEM = 'system'

export function LanguageSetting() {
  const { t } = useTranslation('settings')
  const chosen = useSettingsStore(state => (state.languageManuallySet ? state.language : FOLLOW_SYSTEM))
  const { setLanguage, resetLanguageToSystem } = useSettingsStore.getState()
  return (
    <Setting title={t('appearance.language')}>
      <Choices
        label={t('appearance.language')}
        value={chosen}
        options={[
          ...LANGUAGE_OPTIONS.map(({ code, label }) => ({ value: code, label })),
          { value: FOLLOW_SYSTEM, label: t('appearance.followSystem') },
        ]}
        onChange={choice => (choice === FOLLOW_SYSTEM ? void resetLanguageToSystem() : setLanguage(choice))}
      />
    </Setting>
  )
}
