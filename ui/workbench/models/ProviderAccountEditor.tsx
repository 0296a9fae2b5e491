import { Check, X } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { sessionSignal } from '../../base/cloud/session-token'
import { Badge } from '../../base/components/Badge'
import { Button } from '../../base/components/Button'
import { ExternalLink } from '../../base/components/ExternalLink'
import { FormRow } from '../../base/components/FormRow'
import { Field, FormSaving, PasswordInput, TextArea } from '../../base/components/Input'
import { takeFocusWithin } from '../../base/components/take-focus'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { Checkbox } from '../../base/components/Toggles'
import { useBusy } from '../../base/components/use-busy'
import { useLifetime } from '../../base/components/use-lifetime'
import { isolate } from '../../base/i18n/isolate'
import { withLabel } from '../../base/i18n/with-label'
import { useSettingsStore } from '../../base/stores/settings-store'
import { tellOutcome } from '../../base/tell-outcome'
import { changesOf, draftOf, isArkCodePlan, type AccountDraft } from './account-draft'
import { keyPlaceholder, refusalWords } from './key-words'
import { ModelFields, UserAgentField } from './ModelFields'
import { hasConfiguredCredentials, resolveProviderApiKey, type ProviderAccountRow } from './provider-accounts'
import { getProviderDocsUrl, providerTypeOf, shouldShowModelId } from './provider-catalogue'
import { useProviderStore } from './provider-store'

/** Changes an account where it is listed. */
export function ProviderAccountEditor({
  row: { account, vendor },
  others,
  onClose,
}: {
  row: ProviderAccountRow
  others: readonly ProviderAccountRow[]
  onClose: () => void
}) {
  const { t, i18n } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const devModeUnlocked = useSettingsStore(state => state.devModeUnlocked)
  const { updateAccount, validateAccountApiKey } = useProviderStore.getState()
  const life = useLifetime()
  /** The user may go on to another account while this one is being saved. Only "Cancel" stops the saving. */
  const [cancelled] = useState(() => new AbortController())
  const [saving, save] = useBusy()
  const [draft, setDraft] = useState(() => draftOf(account))
  const [apiKey, setApiKey] = useState('')
  const [keyError, setKeyError] = useState<string>()
  const [showsFallbacks, setShowsFallbacks] = useState(false)
  const change = (changes: Partial<AccountDraft>) => setDraft(before => ({ ...before, ...changes }))

  const { id, vendorId, hasKey } = account
  const type = providerTypeOf(vendorId)
  const showsModelId = shouldShowModelId(type, devModeUnlocked)
  const changes = changesOf(account, draft, { baseUrl: Boolean(type?.showBaseUrl), model: showsModelId })
  const newKey = apiKey.trim()
  const isUnchanged = !newKey && Object.keys(changes).length === 0
  const isConfigured = hasConfiguredCredentials(account, vendor)

  const submit = async () => {
    const session = sessionSignal()
    if (newKey) {
      // What the user hasn't changed may be another address by now: the service process knows.
      const { baseUrl, apiProtocol } = changes
      const { valid, error } = await validateAccountApiKey(id, newKey, { baseUrl, apiProtocol })
      if (cancelled.signal.aborted || session.aborted) return
      if (!valid) {
        const refusal = refusalWords(error)
        return life.aborted
          ? void toast.error(withLabel(isolate(account.label), refusal))
          : setKeyError(refusal)
      }
    }
    const key = newKey || (hasKey ? undefined : resolveProviderApiKey(vendorId, ''))
    const failed = (reason: string) => withLabel(t('toast.failedUpdate'), reason)
    const isDone = await tellOutcome(updateAccount(id, changes, key), t('toast.updated'), failed)
    if (isDone && !cancelled.signal.aborted) onClose()
  }

  const docsUrl =
    type && isArkCodePlan(type, draft) ? type.codePlanDocsUrl : getProviderDocsUrl(type, i18n.language)
  const docs = docsUrl && <ExternalLink href={docsUrl}>{t('dialog.customDoc')}</ExternalLink>
  const hasModelFields = type?.showBaseUrl || showsModelId
  return (
    <FormSaving value={saving}>
      <form
        ref={takeFocusWithin}
        className="provider-editor"
        onSubmit={event => {
          event.preventDefault()
          if (!isUnchanged) void save(submit)
        }}
      >
        {type && hasModelFields && (
          <FormRow heading="h4" title={t('sections.model')}>
            <ModelFields
              type={type}
              draft={draft}
              showsModelId={showsModelId}
              aside={docs}
              onChange={change}
            />
            {vendorId === 'custom' && <UserAgentField draft={draft} onChange={change} />}
          </FormRow>
        )}
        <FormRow
          heading="h4"
          title={t('sections.fallback')}
          open={showsFallbacks}
          onToggle={() => setShowsFallbacks(!showsFallbacks)}
        >
          <Field label={t('dialog.fallbackModelIds')} hint={t('dialog.fallbackModelIdsHelp')}>
            <TextArea
              code
              rows={2}
              value={draft.fallbackModels}
              placeholder={t('dialog.fallbackModelIdsPlaceholder')}
              {...tidyWords(halfWidth, fallbackModels => change({ fallbackModels }))}
            />
          </Field>
          <fieldset className="field">
            <legend className="field-label">{t('dialog.fallbackProviders')}</legend>
            {others.length === 0 && <p className="muted">{t('dialog.noFallbackOptions')}</p>}
            {others.map(({ account: other, vendor }) => (
              <Checkbox
                key={other.id}
                checked={draft.fallbackAccountIds.includes(other.id)}
                onChange={chosen => {
                  const rest = draft.fallbackAccountIds.filter(known => known !== other.id)
                  change({ fallbackAccountIds: chosen ? [...rest, other.id] : rest })
                }}
              >
                {other.label}
                <span className="muted">{other.model ?? vendor?.name ?? other.vendorId}</span>
              </Checkbox>
            ))}
          </fieldset>
        </FormRow>
        <FormRow heading="h4" title={t('dialog.apiKey')}>
          <div className="label-line">
            <p className="spacer muted">
              {t(isConfigured ? 'dialog.apiKeyConfigured' : 'dialog.apiKeyMissing')}
            </p>
            {isConfigured && <Badge tone="success">{t('card.configured')}</Badge>}
            {!hasModelFields && docs}
          </div>
          <Field
            label={t('dialog.replaceApiKey')}
            aside={
              type?.apiKeyUrl && <ExternalLink href={type.apiKeyUrl}>{t('oauth.getApiKey')}</ExternalLink>
            }
            error={keyError}
            hint={t('dialog.replaceApiKeyHelp')}
          >
            <PasswordInput
              value={apiKey}
              autoComplete="off"
              placeholder={type ? keyPlaceholder(type, t) : t('card.editKey')}
              {...tidyWords(halfWidth, key => {
                setApiKey(key)
                setKeyError(undefined)
              })}
            />
          </Field>
          <div className="button-row">
            <Button
              type="submit"
              icon={Check}
              busy={saving}
              disabled={isUnchanged || (showsModelId && !draft.model.trim())}
            >
              {t('dialog.save')}
            </Button>
            <Button
              variant="secondary"
              icon={X}
              onClick={() => {
                cancelled.abort()
                onClose()
              }}
            >
              {t('dialog.cancel')}
            </Button>
          </div>
        </FormRow>
      </form>
    </FormSaving>
  )
}
