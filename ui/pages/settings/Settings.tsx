import { useTranslation } from 'react-i18next'
import { Desk } from '../../shell/components/Page'
import { useSettingsStore } from '../../shell/stores/settings-store'
import { CliInstalledNotice } from './CliInstalledNotice'
import { DEVELOPER_BLOCKS } from './developer/developer-blocks'
import { DeveloperSection } from './developer/DeveloperSection'

export function Settings() {
  const { t } = useTranslation()
  const unlocked = useSettingsStore(state => state.devModeUnlocked)
  return (
    <>
      <CliInstalledNotice />
      <Desk title={t('sidebar.generalSettings')}>
        {unlocked && DEVELOPER_BLOCKS.length > 0 && <DeveloperSection blocks={DEVELOPER_BLOCKS} />}
      </Desk>
    </>
  )
}
