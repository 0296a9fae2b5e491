import { Alert } from '../shell/components/Alert'
import { Column } from '../shell/components/Page'

/** Below a page's head: what holds as long as the gateway doesn't run, and why the last request failed. */
export const PageAlerts = ({ warning, error }: { warning?: string | false; error?: string | undefined }) => (
  <Column wide className="page-alerts">
    {warning && <Alert>{warning}</Alert>}
    {error && <Alert tone="danger">{error}</Alert>}
  </Column>
)
