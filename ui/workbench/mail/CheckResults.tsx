import { Check, X } from 'lucide-react'
import { errorWords } from '../../base/host/error-words'
import { useMailAssistantStore } from './mail-assistant-store'

/** The results of the mailbox's checks, and a sign for those that are under way. */
export function CheckResults() {
  const { testingImap, testingSmtp, lastImapTest, lastSmtpTest } = useMailAssistantStore()
  const isChecking = testingImap || testingSmtp
  const lines = [
    { name: 'IMAP', result: testingImap ? undefined : lastImapTest },
    { name: 'SMTP', result: testingSmtp ? undefined : lastSmtpTest },
  ].filter(({ result }) => isChecking || result)
  return (
    <ul className="results" aria-live="polite">
      {lines.map(({ name, result }) => {
        if (!result) {
          return (
            <li key={name}>
              <span className="spinner" />
              {name}：
            </li>
          )
        }
        const { success, message } = result
        const Sign = success ? Check : X
        const reason = success ? undefined : errorWords(result.error)
        return (
          <li key={name} className={success ? 'passed' : 'failed'}>
            <Sign className="icon" />
            <div>
              {name}：{message || reason}
              {message && reason && <p className="field-hint line-clamp-3">{reason}</p>}
            </div>
          </li>
        )
      })}
    </ul>
  )
}
