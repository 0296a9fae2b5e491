import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Button } from '../../base/components/Button'
import { ExternalLink } from '../../base/components/ExternalLink'
import { FormRow } from '../../base/components/FormRow'
import { Field, Input, PasswordInput } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { useBusy } from '../../base/components/use-busy'
import { useLifetime } from '../../base/components/use-lifetime'
import { TabList, TabPanel, Tabs } from '../../base/components/Tabs'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { DialogButton } from '../../base/dialogs/ModalDialog'
import { withLabel } from '../../base/i18n/with-label'
import { useSettingsStore } from '../../base/stores/settings-store'
import { tellOutcome } from '../../base/tell-outcome'
import { isArkCodePlan, modelDraftOf, type ModelDraft } from './account-draft'
import { keyPlaceholder, refusalWords } from './key-words'
import { ModelFields, UserAgentField } from './ModelFields'
import { prepareAccount } from './new-account'
import { isMinimax, isOffered, usesProtocol, withUserAgentHeader } from './provider-accounts'
import {
  getProviderDocsUrl,
  PROVIDER_UI_CATALOGUE,
  shouldShowModelId,
  type ProviderType,
} from './provider-catalogue'
import { useProviderStore } from './provider-store'
import { ProviderLogo } from './ProviderLogo'
import { isUnderWay, ProviderSignIn, type SignInAttempt } from './ProviderSignIn'

interface NewAccount extends ModelDraft {
  type: ProviderType
  label: string
  /** With a key, or by signing in at the provider. */
  way: 'key' | 'sign-in'
  /** The type has just been picked. */
  isFresh: boolean
  /** Why the key can't be used. */
  keyError?: string | undefined
  showsMore?: boolean
  /** The sign-in at the provider that the user has begun. */
  attempt?: SignInAttempt | undefined
  prepared: ReturnType<typeof prepareAccount>
}

/** Asks for a type of provider, then for what an account of it needs. */
export function AddProviderDialog({ onClose }: { onClose: () => void }) {
  const { t, i18n } = useTranslation('settings', { keyPrefix: 'aiProviders' })
  const devModeUnlocked = useSettingsStore(state => state.devModeUnlocked)
  const { accounts, vendors, validateAccountApiKey } = useProviderStore()
  const life = useLifetime()
  const [saving, save] = useBusy()
  const [draft, setDraft] = useState<NewAccount>()
  /** The key stays in its field when another type is picked. */
  const [apiKey, setApiKey] = useState('')
  const nameOf = ({ id, name }: ProviderType) => (id === 'custom' ? t('custom') : name)

  const pick = (type?: ProviderType) => {
    const usual = vendors.find(({ id }) => id === type?.id)?.defaultAuthMode
    setDraft(
      type && {
        ...modelDraftOf(type),
        type,
        label: nameOf(type),
        way: type.isOAuth && usual !== 'api_key' ? 'sign-in' : 'key',
        isFresh: true,
        prepared: prepareAccount(type.id),
      },
    )
  }

  if (!draft) {
    const types = PROVIDER_UI_CATALOGUE.filter(type => isOffered(type, accounts, vendors))
    return (
      <FormDialog keepOpen title={t('dialog.title')} description={t('dialog.desc')} onClose={onClose}>
        <div className="provider-types">
          {types.map(type => (
            <button key={type.id} type="button" className="choice" onClick={() => pick(type)}>
              <ProviderLogo vendorId={type.id} />
              {nameOf(type)}
            </button>
          ))}
        </div>
      </FormDialog>
    )
  }

  const { type, way, isFresh, keyError, showsMore = false, prepared, attempt } = draft
  const label = draft.label.trim() || nameOf(type)
  const change = (changes: Partial<NewAccount>) => setDraft(before => before && { ...before, ...changes })
  const showsModelId = shouldShowModelId(type, devModeUnlocked)
  const address = {
    baseUrl: draft.baseUrl.trim() || undefined,
    apiProtocol: usesProtocol(type.id) ? draft.apiProtocol : undefined,
  }

  const hasConflict = isMinimax(type.id) && !isOffered(type, accounts, vendors)
  const conflict = hasConflict ? t('toast.minimaxConflict') : undefined

  const submit = async () => {
    if (conflict) return void toast.error(conflict)
    if (type.requiresApiKey) {
      const { valid, error } = apiKey.trim()
        ? await validateAccountApiKey(type.id, apiKey, { ...address, isNew: true })
        : { valid: false }
      // The dialog was closed while the key was being checked.
      if (life.aborted) return
      if (!valid) return change({ keyError: refusalWords(error) })
    }
    const fields = {
      ...address,
      label,
      authMode: type.id === 'ollama' ? 'local' : 'api_key',
      model: showsModelId ? draft.model.trim() : undefined,
      headers: draft.userAgent.trim() ? withUserAgentHeader({}, draft.userAgent) : undefined,
    } as const
    const failed = (reason: string) => withLabel(t('toast.failedAdd'), reason)
    const isDone = await tellOutcome(prepared.add(fields, apiKey), t('toast.added'), failed)
    if (isDone && !life.aborted) onClose()
  }

  const docsUrl = isArkCodePlan(type, draft) ? type.codePlanDocsUrl : getProviderDocsUrl(type, i18n.language)
  const keyFields = (
    <>
      <Field
        inMargin
        label={t('dialog.apiKey')}
        error={keyError}
        hint={t('dialog.apiKeyStored')}
        aside={type.apiKeyUrl && <ExternalLink href={type.apiKeyUrl}>{t('oauth.getApiKey')}</ExternalLink>}
      >
        <PasswordInput
          ref={isFresh ? takeFocus : undefined}
          value={apiKey}
          autoComplete="off"
          placeholder={keyPlaceholder(type, t)}
          {...tidyWords(halfWidth, key => {
            setApiKey(key)
            change({ keyError: undefined })
          })}
        />
      </Field>
      <ModelFields inMargin type={type} draft={draft} showsModelId={showsModelId} onChange={change} />
      {type.id === 'custom' && (
        <FormRow
          title={t('dialog.advancedConfig')}
          open={showsMore}
          onToggle={() => change({ showsMore: !showsMore })}
        >
          <UserAgentField draft={draft} onChange={change} />
        </FormRow>
      )}
    </>
  )
  return (
    <FormDialog
      keepOpen
      title={t('dialog.title')}
      description={t('dialog.desc')}
      saving={saving}
      onSubmit={way === 'key' ? () => void save(submit) : undefined}
      onClose={onClose}
      buttons={
        way === 'key' && (
          <DialogButton
            type="submit"
            data-testid="add-provider-submit-button"
            busy={saving}
            disabled={showsModelId && !draft.model.trim()}
          >
            {t('dialog.add')}
          </DialogButton>
        )
      }
    >
      <div className="provider-picked">
        <ProviderLogo vendorId={type.id} />
        <span className="spacer">{nameOf(type)}</span>
        <Button small variant="quiet" disabled={saving} onClick={() => pick()}>
          {t('dialog.change')}
        </Button>
        {docsUrl && <ExternalLink href={docsUrl}>{t('dialog.customDoc')}</ExternalLink>}
      </div>
      <Field inMargin label={t('dialog.displayName')}>
        <Input
          value={draft.label}
          // The sign-in has taken the name along.
          readOnly={saving || isUnderWay(attempt)}
          placeholder={nameOf(type)}
          onChange={event => change({ label: event.target.value })}
        />
      </Field>
      {type.isOAuth ? (
        <Tabs className="contents" value={way} onChange={chosen => change({ way: chosen, isFresh: false })}>
          <div className="form-row">
            <span />
            <TabList
              segmented
              tabs={[
                { value: 'sign-in', label: t('oauth.loginMode') },
                { value: 'key', label: t('oauth.apikeyMode') },
              ]}
            />
          </div>
          {/* A sign-in goes on while the user looks at the other tab. */}
          <TabPanel className="contents" value="sign-in" forceMount hidden={way !== 'sign-in'}>
            <ProviderSignIn
              provider={type.id}
              label={label}
              conflict={conflict}
              takesFocus={isFresh}
              attempt={attempt}
              onAttempt={begun => change({ attempt: begun })}
              onDone={onClose}
            />
          </TabPanel>
          <TabPanel className="contents" value="key">
            {keyFields}
          </TabPanel>
        </Tabs>
      ) : (
        keyFields
      )}
    </FormDialog>
  )
}
