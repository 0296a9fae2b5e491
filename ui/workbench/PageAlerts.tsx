import { Alert } from '../base/components/Alert'
import { Column } from '../base/components/Page'
import { errorWords } from '../base/host/error-words'
import { useGatewayDown } from './use-gateway'

/** The alerts below a page's head: a warning while the gateway is down, and why the last request failed. */
export function PageAlerts({ gatewayWarning, error }: { gatewayWarning: string; error: string | undefined }) {
  const isGatewayDown = useGatewayDown()
  return (
    <Column wide className="page-alerts">
      {isGatewayDown && <Alert>{gatewayWarning}</Alert>}
      {error && <Alert tone="danger">{errorWords(error)}</Alert>}
    </Column>
  )
}
