/*
 * Writes the gateway's state, port and process id as one translated sentence, and offers a retry
 * beside it. The state comes from the gateway store, the failed files from the open talk's draft
 * in the chat store.
 */
import { useTranslation } from 'react-i18next'
import { useGatewayStore } from '../../base/stores/gateway-store'
import { retryFailed, useChatDraft } from './chat-draft'

/** The line below the composer: the gateway's state, and a retry for files that couldn't be attached. */
export function GatewayLine() {
  const { t } = useTranslation('chat')
  const { state, port, pid } = useGatewayStore(store => store.status)
  // One failed file is enough. `retryFailed` sets the failed ones back to `staging`, which hides
  // the button until a copy fails again.
  const hasFailed = useChatDraft().attachments.some(({ status }) => status === 'error')
  return (
    <p className="composer-note gateway-line" data-state={state}>
      {t('composer.gatewayStatus', {
        state: state === 'running' ? t('composer.gatewayConnected') : t(`composer.gatewayStates.${state}`),
        port,
        pid: pid ? `| pid: ${pid}` : '',
      })}
      {hasFailed && (
        <button type="button" className="link" onClick={() => void retryFailed()}>
          {t('composer.retryFailedAttachments')}
        </button>
      )}
    </p>
  )
}
