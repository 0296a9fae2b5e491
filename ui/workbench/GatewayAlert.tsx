import { useTranslation } from 'react-i18next'
import { Alert } from '../base/components/Alert'
import { Button } from '../base/components/Button'
import { errorWords } from '../base/host/error-words'
import { useGatewayStore } from '../base/stores/gateway-store'
import { useGatewayComing, useGatewayDown } from './use-gateway'

/** Says that the gateway is down, and why, once it doesn't come back by itself. Only the user can start it then. */
export function GatewayAlert({ warning }: { warning: string }) {
  const { t } = useTranslation()
  const isDown = useGatewayDown()
  const isComing = useGatewayComing()
  const failure = useGatewayStore(({ status }) => status.state === 'error' && status.error)
  const { start } = useGatewayStore.getState()
  if (!isDown || isComing) return null
  return (
    <Alert
      actions={
        <Button small variant="quiet" onClick={() => void start()}>
          {t('actions.restart')}
        </Button>
      }
    >
      {failure ? `${warning} ${errorWords(failure)}` : warning}
    </Alert>
  )
}
