import { useTranslation } from 'react-i18next'
import { PageHead, Sheet } from '../shell/components/Page'

export function Devices() {
  const { t } = useTranslation()
  return (
    <Sheet>
      <PageHead title={t('devices.myDevices')} />
    </Sheet>
  )
}
