import { KeyRound, Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Alert } from '../../base/components/Alert'
import { Button } from '../../base/components/Button'
import { EmptyState } from '../../base/components/Card'
import { EntryList } from '../../base/components/Entry'
import { SectionHead } from '../../base/components/Page'
import { LoadingSpinner } from '../../base/components/Waiting'
import { errorWords } from '../../base/host/error-words'
import { subscribeHostEvent } from '../../base/host/host-events'
import { AddProviderDialog } from './AddProviderDialog'
import { buildProviderAccountRows } from './provider-accounts'
import { useProviderStore } from './provider-store'
import { ProviderAccountCard } from './ProviderAccountCard'

/** The user's accounts at model providers. One of them at a time can be changed. */
export function ProviderAccountsSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const { t: tCommon } = useTranslation()
  const { accounts, vendors, defaultAccountId, loading, error, refreshProviderSnapshot } = useProviderStore()
  const [adding, setAdding] = useState(false)
  const [editedId, setEditedId] = useState<string>()
  useEffect(() => {
    void refreshProviderSnapshot()
    // A sign-in may end long after its dialog is closed. After an error it may be stored, and only the agents lack it.
    const subscriptions = ['oauth:success', 'oauth:error'].map(event =>
      subscribeHostEvent(event, () => void refreshProviderSnapshot()),
    )
    return () => subscriptions.forEach(unsubscribe => unsubscribe())
  }, [refreshProviderSnapshot])

  const rows = buildProviderAccountRows(accounts, vendors, defaultAccountId)
  const isEmpty = rows.length === 0
  const list = () => {
    if (loading) return <LoadingSpinner size="lg" />
    if (!isEmpty) {
      return (
        <EntryList>
          {rows.map(row => (
            <ProviderAccountCard
              key={row.account.id}
              row={row}
              rows={rows}
              isDefault={row.account.id === defaultAccountId}
              editing={row.account.id === editedId}
              onEdit={() => setEditedId(row.account.id)}
              // The user may have gone on to another account.
              onClose={() => setEditedId(id => (id === row.account.id ? undefined : id))}
            />
          ))}
        </EntryList>
      )
    }
    // After a failure nobody knows whether there are accounts.
    if (error) return null
    return (
      <EmptyState icon={KeyRound} heading="h3" title={t('empty.title')} text={t('empty.desc')}>
        <Button onClick={() => setAdding(true)}>{t('empty.cta')}</Button>
      </EmptyState>
    )
  }
  return (
    <section>
      <SectionHead title={t('title')}>
        <Button
          variant={(isEmpty && !loading && !error) || editedId ? 'secondary' : 'primary'}
          icon={Plus}
          onClick={() => setAdding(true)}
        >
          {t('add')}
        </Button>
      </SectionHead>
      {error && (
        <Alert
          tone="danger"
          actions={
            <Button small variant="quiet" onClick={() => void refreshProviderSnapshot()}>
              {tCommon('actions.refresh')}
            </Button>
          }
        >
          {errorWords(error)}
        </Alert>
      )}
      {list()}
      {adding && <AddProviderDialog onClose={() => setAdding(false)} />}
    </section>
  )
}
