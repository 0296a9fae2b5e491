/*
 * Combines the gateway's state with the error of a page's own request. While the gateway is down
 * but coming back, a waiting line shows; GatewayAlert renders nothing in that case, so the two
 * don't appear together. The request error doesn't depend on the gateway and can stand beside
 * either.
 */
import { useTranslation } from 'react-i18next'
import { Alert } from '../base/components/Alert'
import { Column } from '../base/components/Page'
import { WaitingLine } from '../base/components/Waiting'
import { errorWords } from '../base/host/error-words'
import { GatewayAlert } from './GatewayAlert'
import { useGatewayComing, useGatewayDown } from './use-gateway'

/** The alerts below a page's head: why the gateway is down, and why the last request failed. */
export function PageAlerts({ gatewayWarning, error }: { gatewayWarning: string; error: string | undefined }) {
  const { t } = useTranslation()
  const isGatewayDown = useGatewayDown()
  const isGatewayComing = useGatewayComing()
  return (
    <>
      {isGatewayDown && isGatewayComing && (
        <Column wide className="page-waiting">
          <WaitingLine>{t('gateway.starting')}</WaitingLine>
        </Column>
      )}
      <Column wide className="page-alerts">
        <GatewayAlert warning={gatewayWarning} />
        {error && <Alert tone="danger">{errorWords(error)}</Alert>}
      </Column>
    </>
  )
}
