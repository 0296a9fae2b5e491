/*
 * Keeps the token in this component's state, empty at first, and fills it when the user presses
 * the load button. The copy button works on the same state and is disabled until there is a token.
 * Since nothing else here holds the token, it has to be loaded again after the block has been
 * removed from the page.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../../base/components/Button'
import { Input } from '../../../base/components/Input'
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
      const loaded = await callRoute('GET /api/gateway/control-ui')
      // An answer without a token changes nothing, so one that was loaded earlier stays in the
      // field.
      if (loaded.token) setToken(loaded.token)
    } catch (error) {
      // A failure is reported in the console only. The field keeps what it had, which before the
      // first load is the placeholder.
      console.warn('[Settings] The gateway’s token was not loaded:', error)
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
