/*
 * Asks the host once for the command and shows it in a read-only field with a copy button. Until a
 * command arrives the field is empty and the button is disabled. If none can be had, the reason
 * takes the place of the field's placeholder.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '../../../base/components/Button'
import { Field, Input } from '../../../base/components/Input'
import { apiRequest } from '../../../base/host/api-request'
import { errorWords } from '../../../base/host/error-words'
import { copyAndTell } from './copy-and-tell'
import { DeveloperBlock } from './DeveloperBlock'

/** Shows the command that starts the agent runtime's command-line tool in a terminal. */
export function CommandLineBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  const [command, setCommand] = useState('')
  const [whyNone, setWhyNone] = useState('')

  // A request can fail in two ways, as a reply without success or as a rejected promise. Both end
  // in `whyNone`, so the user sees a reason either way.
  useEffect(() => {
    apiRequest('openclaw:getCliCommand').then(
      reply => {
        if (reply.success) setCommand(reply.command)
        else setWhyNone(errorWords(reply.error))
      },
      (error: unknown) => setWhyNone(errorWords(error)),
    )
  }, [])

  // On Windows the field has a visible label that names PowerShell. Elsewhere the label is
  // `false`, so the input gets its name from `aria-label` instead.
  const isWindows = window.bridge.platform === 'win32'
  return (
    <DeveloperBlock title={t('cli')} text={t('cliDesc')}>
      <Field label={isWindows && t('cliPowershell')}>
        <div className="field-line">
          <Input
            code
            readOnly
            aria-label={isWindows ? undefined : t('cli')}
            value={command}
            placeholder={whyNone || t('cmdUnavailable')}
          />
          <Button
            variant="secondary"
            disabled={!command}
            onClick={() => void copyAndTell(command, t('cmdCopied'), 'Failed to copy command')}
          >
            {tCommon('actions.copy')}
          </Button>
        </div>
      </Field>
    </DeveloperBlock>
  )
}
