/*
 * Renders a sheet that holds just a translated heading, with nothing below it.
 */
import { useTranslation } from 'react-i18next'
import { PageHead, Sheet } from '../shell/components/Page'

export function Cron() {
  const { t } = useTranslation()
  return (
    <Sheet>
      <PageHead title={t('sidebar.cronTasks')} />
    </Sheet>
  )
}
