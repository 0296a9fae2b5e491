/*
 * Draws one button whose text, look and click action follow the status in the update store. The
 * caller supplies the words for the three steps, and the words for work in progress come from the
 * dictionary. A click only starts an action; the button changes when the store reports a new
 * status.
 */
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { useUpdateStore } from '../../base/stores/update-store'

/** The button for the next step of the application's update: check, download or install. */
export function UpdateButton({
  labels,
  prominent,
  onCheck,
}: {
  labels: Record<'check' | 'download' | 'install', string>
  /** Highlights the button when there is an update, on the page that is about updates. */
  prominent?: boolean
  onCheck?: () => void
}) {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance' })
  const status = useUpdateStore(state => state.status)
  // Rounding inside the selector limits redraws to changes of the whole percent: 41.6 and 42.3
  // both give 42. Without progress it is 0.
  const percent = useUpdateStore(state => Math.round(state.progress?.percent ?? 0))
  const { checkForUpdates, downloadUpdate, installUpdate } = useUpdateStore.getState()
  const isBusy = status === 'checking' || status === 'installing'
  const hasNext = status === 'available' || status === 'downloaded' || status === 'installing'

  const label = () => {
    if (status === 'checking') return t('checking')
    if (status === 'downloading') return t('downloading', { percent })
    if (status === 'installing') return t('installModalStatus')
    if (status === 'available') return labels.download
    return status === 'downloaded' ? labels.install : labels.check
  }
  // The statuses with a next step return early, and the rest lead to a check. `onCheck` runs
  // before the check starts, so the caller knows that the user asked before a result can arrive.
  const act = () => {
    if (status === 'available') return void downloadUpdate()
    if (status === 'downloaded') return installUpdate()
    onCheck?.()
    void checkForUpdates()
  }
  return (
    <Button
      className="min-w-42 flex-none"
      variant={prominent && hasNext ? 'primary' : 'soft'}
      busy={isBusy}
      progress={status === 'downloading' ? percent : undefined}
      onClick={act}
    >
      {label()}
    </Button>
  )
}
