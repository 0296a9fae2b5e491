import { CircleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { useChatStore } from './chat-store'

/** The last error, until the user dismisses it or sends another message. */
export function ChatError() {
  const { t } = useTranslation()
  const error = useChatStore(state => state.error)
  if (!error) return null
  return (
    <div className="stream-band chat-error" role="alert">
      <CircleAlert className="icon" />
      <p>{error}</p>
      <Button variant="quiet" onClick={useChatStore.getState().clearError}>
        {t('actions.dismiss')}
      </Button>
    </div>
  )
}
