import { useTranslation } from 'react-i18next'
import { Alert } from '../base/components/Alert'
import { Column } from '../base/components/Page'
import { WaitingLine } from '../base/components/Waiting'
import { errorWords } from '../base/host/error-words'
import { useGatewayStore } from '../base/stores/gateway-store'
import { useGatewayComing, useGatewayDown } from './use-gateway'

/** The alerts below a page's head: why the gateway is down, and why the last request failed. */
export function PageAlerts({ gatewayWarning, error }: { gatewayWarning: string; error: string | undefined }) {
  const { t } = useTranslation()
  const isGatewayDown = useGatewayDown()
  const isGatewayComing = useGatewayComing()
  const failure = useGatewayStore(({ status }) => status.state === 'error' && status.error)
  return (
    <>
      {isGatewayDown && isGatewayComing && (
        <Column wide className="page-waiting">
          <WaitingLine>{t('gateway.starting')}</WaitingLine>
        </Column>
      )}
      <Column wide className="page-alerts">
        {isGatewayDown && !isGatewayComing && (
          <Alert>{failure ? `${gatewayWarning} ${errorWords(failure)}` : gatewayWarning}</Alert>
        )}
        {error && <Alert tone="danger">{errorWords(error)}</Alert>}
      </Column>
    </>
  )
}
