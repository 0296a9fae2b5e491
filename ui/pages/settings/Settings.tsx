import { useTranslation } from 'react-i18next'
import { Desk } from '../../shell/components/Page'

export function Settings() {
  const { t } = useTranslation()
  return <Desk title={t('sidebar.generalSettings')} />
}
