import { TriangleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from './Button'
import { EmptyState } from './Card'

/** Stands in the middle of a page that couldn't be loaded. */
export function LoadFailed({ onRetry }: { onRetry: () => void }) {
  const { t } = useTranslation()
  return (
    <EmptyState icon={TriangleAlert} title={t('errors.loadFailed')} text={t('errors.requestError')}>
      <Button onClick={onRetry}>{t('devices.ipc.meetingDetailRetry')}</Button>
    </EmptyState>
  )
}
