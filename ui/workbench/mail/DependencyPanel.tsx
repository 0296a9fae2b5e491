import { Package } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Alert } from '../../base/components/Alert'
import { Button } from '../../base/components/Button'
import { errorWords } from '../../base/host/error-words'
import { useMailAssistantStore } from './mail-assistant-store'
import { repairPackages } from './mailbox-actions'

/** Names the packages that the mail skill lacks, and lets the user install them. */
export function DependencyPanel() {
  const { t } = useTranslation('mail')
  const { dependencyStatus: status, checkingDependencies, installingDependencies } = useMailAssistantStore()
  const { loadDependencyStatus } = useMailAssistantStore.getState()
  if (status?.installed && !installingDependencies) return null
  const missing = status?.success ? status.missingPackages : []
  return (
    <Alert icon={Package} title={t('packages.title')}>
      <p>{t(checkingDependencies ? 'packages.checking' : 'packages.incomplete')}</p>
      {missing.length > 0 && <p>{t('packages.missing', { names: missing.join(', ') })}</p>}
      {status?.success === false && <p className="field-hint line-clamp-3">{errorWords(status.error)}</p>}
      <p>{t('packages.harmless')}</p>
      <div className="button-row">
        <Button
          small
          busy={installingDependencies}
          disabled={checkingDependencies}
          onClick={() => void repairPackages()}
        >
          {t('packages.repair')}
        </Button>
        <Button
          small
          variant="secondary"
          busy={checkingDependencies}
          disabled={installingDependencies}
          onClick={() => void loadDependencyStatus().catch(() => undefined)}
        >
          {t('packages.checkAgain')}
        </Button>
      </div>
      <p className="field-hint">
        {t('packages.place', { folder: status?.success ? status.installDir : '~/.openclaw/workspace' })}
      </p>
    </Alert>
  )
}
