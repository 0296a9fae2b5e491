import type { GatewayControlUi } from '#contract/gateway-requests'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { Button } from '../../../base/components/Button'
import { Input } from '../../../base/components/Input'
import { describeApiError } from '../../../base/host/api-error'
import { callRoute } from '../../../base/host/host-api'
import { copyAndTell } from './copy-and-tell'
import { DeveloperBlock } from './DeveloperBlock'

/** Shows the gateway's secret token, which the page loads only when the user asks for it. */
export function GatewayTokenBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  const [token, setToken] = useState('')

  const load = async () => {
    try {
      setToken((await callRoute<GatewayControlUi>('GET', '/api/gateway/control-ui')).token)
    } catch (error) {
      toast.error(describeApiError(error))
    }
  }
  return (
    <DeveloperBlock title={t('gatewayToken')} text={t('gatewayTokenDesc')}>
      <div className="field-line">
        <Input
          code
          readOnly
          aria-label={t('gatewayToken')}
          value={token}
          placeholder={t('tokenUnavailable')}
        />
        <Button variant="secondary" onClick={() => void load()}>
          {tCommon('actions.load')}
        </Button>
        <Button
          variant="secondary"
          disabled={!token}
          onClick={() => void copyAndTell(token, t('tokenCopied'), 'Failed to copy token')}
        >
          {tCommon('actions.copy')}
        </Button>
      </div>
    </DeveloperBlock>
  )
}
