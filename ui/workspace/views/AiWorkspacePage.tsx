import { useTranslation } from 'react-i18next'
import { PageHead, Sheet } from '../../shell/components/Page'

export function AiWorkspacePage() {
  const { t } = useTranslation()
  return (
    <Sheet>
      <PageHead title={t('sidebar.meetingWorkspace')} />
    </Sheet>
  )
}
