import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { Desk } from '../../base/components/Page'
import { useSettingsStore } from '../../base/stores/settings-store'
import { CliInstalledNotice } from './CliInstalledNotice'
import { DEVELOPER_BLOCKS } from './developer/developer-blocks'
import { DeveloperSection } from './developer/DeveloperSection'
import { LanguageSetting } from './LanguageSetting'
import { LegalFooter } from './LegalFooter'
import { VersionUpdateRow } from './VersionUpdateRow'

/** The settings page of the application itself, whoever uses it ("/settings"). */
export function Settings() {
  const { t } = useTranslation()
  const unlocked = useSettingsStore(state => state.devModeUnlocked)
  // Load the settings again: the developer section can be unlocked from outside while the application runs.
  useEffect(() => void useSettingsStore.getState().init(), [])
  return (
    <>
      <CliInstalledNotice />
      <Desk title={t('sidebar.generalSettings')} foot={<LegalFooter />}>
        <LanguageSetting />
        <VersionUpdateRow />
        {unlocked && <DeveloperSection blocks={DEVELOPER_BLOCKS} />}
      </Desk>
    </>
  )
}
