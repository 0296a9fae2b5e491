import { useTranslation } from 'react-i18next'
import { Desk } from '../../base/components/Page'
import { DeleteAccount } from './DeleteAccount'
import { EditableUserCard } from './EditableUserCard'
import { LanguageSetting } from './LanguageSetting'
import { LegalFooter } from './LegalFooter'
import { VersionUpdateRow } from './VersionUpdateRow'

/** The settings page of the signed-in user ("/general-settings"). */
export function GeneralSettings() {
  const { t } = useTranslation()
  return (
    <Desk title={t('sidebar.generalSettings')} foot={<LegalFooter />}>
      <EditableUserCard />
      <LanguageSetting offersSystem />
      <VersionUpdateRow />
      <DeleteAccount />
    </Desk>
  )
}
