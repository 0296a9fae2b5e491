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

/** What belongs to the application, whoever uses it. */
export function Settings() {
  const { t } = useTranslation()
  const unlocked = useSettingsStore(state => state.devModeUnlocked)
  // The developer section is unlocked from outside, while the application runs.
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
