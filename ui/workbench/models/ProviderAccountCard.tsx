import type { ProviderAuthMode } from '#contract/providers'
import { Check, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Badge } from '../../base/components/Badge'
import { IconButton } from '../../base/components/Button'
import { Entry } from '../../base/components/Entry'
import { useBusy } from '../../base/components/use-busy'
import { withLabel } from '../../base/i18n/with-label'
import { tellOutcome } from '../../base/tell-outcome'
import { DeleteQuestion } from '../DeleteQuestion'
import { cleanIds } from './account-draft'
import { hasConfiguredCredentials, type ProviderAccountRow } from './provider-accounts'
import { useProviderStore } from './provider-store'
import { ProviderAccountEditor } from './ProviderAccountEditor'
import { ProviderLogo } from './ProviderLogo'

const AUTH_MODE_TEXTS: Record<ProviderAuthMode, string> = {
  api_key: 'authModes.apiKey',
  oauth_device: 'authModes.oauthDevice',
  oauth_browser: 'authModes.oauthBrowser',
  local: 'authModes.local',
}

export function ProviderAccountCard({
  row: { account, vendor },
  rows,
  isDefault,
  editing,
  onEdit,
  onClose,
}: {
  row: ProviderAccountRow
  rows: readonly ProviderAccountRow[]
  isDefault: boolean
  editing: boolean
  onEdit: () => void
  /** Closes the editor. */
  onClose: () => void
}) {
  const { t } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const { t: reason } = useTranslation('reasons')
  const { setDefaultAccount, removeAccount } = useProviderStore.getState()
  const [choosing, choose] = useBusy()
  const [deleting, setDeleting] = useState(false)
  const makeDefault = () =>
    tellOutcome(setDefaultAccount(account.id), t('toast.defaultUpdated'), reason =>
      withLabel(t('toast.failedDefault'), reason),
    )
  const deleteIt = async () => {
    await tellOutcome(removeAccount(account.id), t('toast.deleted'), reason =>
      withLabel(t('toast.failedDelete'), reason),
    )
    setDeleting(false)
  }
  const isConfigured = hasConfiguredCredentials(account, vendor)
  const lack = account.authMode.startsWith('oauth')
    ? reason('signInUnused', { provider: vendor?.name })
    : t('dialog.apiKeyMissing')
  const others = (account.fallbackAccountIds ?? []).flatMap(
    id => rows.find(row => row.account.id === id)?.account.label ?? [],
  )
  const fallbacks = [...cleanIds(account.fallbackModels), ...others]
  return (
    <Entry
      sign={<ProviderLogo vendorId={account.vendorId} icon={vendor?.icon} />}
      title={account.label}
      heading="h3"
      main={isDefault || editing}
      mark={isDefault && <Badge icon={Check}>{t('card.default')}</Badge>}
      tools={
        !editing && (
          <>
            {!isDefault && (
              <IconButton
                icon={Check}
                label={t('card.setDefault')}
                busy={choosing}
                onClick={() => void choose(makeDefault)}
              />
            )}
            <IconButton icon={Pencil} label={t('card.editKey')} onClick={onEdit} />
            <IconButton icon={Trash2} danger label={t('card.delete')} onClick={() => setDeleting(true)} />
          </>
        )
      }
      below={
        editing && (
          <ProviderAccountEditor
            // When the stored account changes, the editor's fields begin anew.
            key={account.updatedAt}
            row={{ account, vendor }}
            others={rows.filter(row => row.account.id !== account.id)}
            onClose={onClose}
          />
        )
      }
    >
      <p className="entry-line">
        <span>{account.vendorId === 'custom' ? t('custom') : (vendor?.name ?? account.vendorId)}</span>
        <span>{t(AUTH_MODE_TEXTS[account.authMode])}</span>
        {account.model && <span>{account.model}</span>}
        <span className={isConfigured ? undefined : 'text-danger-text'}>
          <i className={`dot dot-${isConfigured ? 'success' : 'danger'}`} />
          {isConfigured ? t('card.configured') : lack}
        </span>
      </p>
      {fallbacks.length > 0 && (
        <p className="entry-line truncate" title={fallbacks.join(', ')}>
          {withLabel(t('sections.fallback'), fallbacks.join(', '))}
        </p>
      )}
      {deleting && (
        <DeleteQuestion
          title={t('card.delete')}
          message={t('card.deleteConfirm', { name: account.label })}
          onConfirm={deleteIt}
          onCancel={() => setDeleting(false)}
        />
      )}
    </Entry>
  )
}
