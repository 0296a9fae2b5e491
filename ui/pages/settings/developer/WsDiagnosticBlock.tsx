/*
 * Links a switch to a setting that lives in the transport policy, outside React.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { Switch } from '../../../base/components/Toggles'
import {
  isGatewayWsDiagnosticEnabled,
  setGatewayWsDiagnosticEnabled,
} from '../../../base/host/transport-policy'
import { DeveloperBlock } from './DeveloperBlock'

/** Switches the diagnostic transports on, which the page then tries first for requests to the gateway. */
export function WsDiagnosticBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  // The function itself is passed, not its result, so React calls it for the first render only.
  const [on, setOn] = useState(isGatewayWsDiagnosticEnabled)
  // Both writes are needed: the first changes the policy, and the second redraws the switch, which
  // would otherwise keep its old position.
  const change = (wanted: boolean) => {
    setGatewayWsDiagnosticEnabled(wanted)
    setOn(wanted)
    toast.success(t(wanted ? 'wsDiagnosticEnabled' : 'wsDiagnosticDisabled'))
  }
  return (
    <DeveloperBlock
      title={t('wsDiagnostic')}
      text={t('wsDiagnosticDesc')}
      control={<Switch aria-label={t('wsDiagnostic')} checked={on} onChange={change} />}
    />
  )
}
