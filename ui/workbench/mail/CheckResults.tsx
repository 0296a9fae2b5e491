import { Check, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { errorWords } from '../../base/host/error-words'
import { useMailAssistantStore } from './mail-assistant-store'

/** The results of the mailbox's checks, and a sign for those that are under way. */
export function CheckResults() {
  const { t } = useTranslation('mail')
  const { testingImap, testingSmtp, lastImapTest, lastSmtpTest } = useMailAssistantStore()
  const isChecking = testingImap || testingSmtp
  const lines = [
    { name: 'imap', result: testingImap ? undefined : lastImapTest },
    { name: 'smtp', result: testingSmtp ? undefined : lastSmtpTest },
  ].filter(({ result }) => isChecking || result)
  return (
    <ul className="results" aria-live="polite">
      {lines.map(({ name, result }) => {
        if (!result) {
          return (
            <li key={name}>
              <span className="spinner" />
              {name.toUpperCase()}
            </li>
          )
        }
        const { success } = result
        const Sign = success ? Check : X
        return (
          <li key={name} className={success ? 'passed' : 'failed'}>
            <Sign className="icon" />
            <div>
              {t(`results.${name}${success ? 'Passed' : 'Failed'}`)}
              {!success && <p className="field-hint line-clamp-3">{errorWords(result.error)}</p>}
            </div>
          </li>
        )
      })}
    </ul>
  )
}
