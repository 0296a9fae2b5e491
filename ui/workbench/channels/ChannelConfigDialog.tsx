/*
 * Shows the form in which a user enters or changes the credentials of one channel account, checks
 * them where the channel allows it, and saves them. The stored fields are loaded first, and the
 * user's edits are kept apart from them, so that a save can send just what differs. Submitting
 * runs the check, then the save through the channels store, and closes the dialog on success.
 * Since each of these steps waits for the host, the code looks at `life.aborted` afterwards,
 * before it touches a dialog that may be gone.
 */
import type { ChannelValidation } from '#contract/messaging-channels'
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../base/chrome/toast'
import { Alert } from '../../base/components/Alert'
import { Field, Input, PasswordInput } from '../../base/components/Input'
import { takeFocus } from '../../base/components/take-focus'
import { halfWidth, tidyWords } from '../../base/components/tidy-words'
import { useBusy } from '../../base/components/use-busy'
import { useLifetime } from '../../base/components/use-lifetime'
import { WaitingLine } from '../../base/components/Waiting'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { DialogButton } from '../../base/dialogs/ModalDialog'
import { errorWords } from '../../base/host/error-words'
import { callRoute } from '../../base/host/host-api'
import { tellOutcome } from '../../base/tell-outcome'
import { CHANNEL_META, channelDisplayName, type ChannelField } from '../channel-meta'
import { useAccountId, type OpenedAccount } from './account-id'
import { ChannelGuide } from './ChannelGuide'
import { useChannelsStore } from './channels-store'

type Values = Readonly<Record<string, string>>

/** Connects an account of a messaging channel by its credentials, or changes them. */
export function ChannelConfigDialog({ account, onClose }: { account: OpenedAccount; onClose: () => void }) {
  const { t } = useTranslation('channels')
  const { channelType, isStored } = account
  const { isChecked, configFields } = CHANNEL_META[channelType]
  const name = channelDisplayName(channelType)
  const description = t(`meta.${channelType}.description`)
  const { accountId, isUsable, field: idField } = useAccountId(account)
  const failed = (error: string) => t('toast.configFailed', { error })
  // Without the stored fields there is nothing to edit, so a failed load is told in a toast, which
  // outlasts the dialog, and the dialog closes.
  const stored = useStoredValues(account, error => {
    toast.error(failed(errorWords(error)))
    onClose()
  })
  const life = useLifetime()
  const [checking, check] = useBusy()
  const [saving, save] = useBusy()
  /** `result`: what the check of these very changes has found, or why they weren't saved. */
  const [{ changes, result }, setForm] = useState<{ changes: Values; result?: ReactNode }>({ changes: {} })
  // Takes a finding only if the form still holds the `changes` object of the render that began the
  // work. Every edit makes a new object, so if a check of "abc" ends after the user has typed
  // "abcd", its finding is dropped.
  const setResult = (found?: ReactNode) =>
    setForm(form => (form.changes === changes ? { changes, result: found } : form))
  // Edits win over stored fields, even when empty: a stored field that the user has cleared stays
  // cleared here and doesn't fall back to its old value.
  const values: Values = { ...stored, ...changes }
  // A required field with nothing but spaces counts as missing. Optional fields never hold up the
  // submit button.
  const isComplete = configFields.every(({ key, required }) => !required || values[key]?.trim())

  // Checks all the values, stored and edited together, and answers whether they are valid. It
  // doesn't reject when the request fails: the failure becomes an invalid result with one error,
  // shown like a refusal by the channel.
  const validate = async (): Promise<boolean> => {
    setResult(undefined)
    const found = await callRoute('POST /api/channels/credentials/validate', {
      body: { channelType, config: values },
    }).catch((error: unknown) => ({ valid: false, errors: [String(error)], warnings: [] }))
    // For `submit`, false means "don't save", so closing the dialog during the check also gives up
    // the save.
    if (life.aborted) return false
    setResult(<ValidationResult result={found} />)
    return found.valid
  }
  const saveAccount = async () => {
    // Fields that the user hasn't changed may have been changed by hand since they were loaded.
    const changed = Object.entries(changes).filter(([key, value]) => value !== (stored?.[key] ?? ''))
    // Asks once more whether the account exists. If it was deleted while the dialog was open, the
    // changed fields alone would make an incomplete account, so all the values are sent. A failure
    // of this request rejects the save as well.
    const isDeleted = isStored && !(await loadValues(account))
    const form = isDeleted ? values : Object.fromEntries(changed)
    await useChannelsStore.getState().saveAccount(channelType, form, accountId)
  }
  // Checks, saves and reports in this order. Channels without `isChecked` go straight to the save.
  const submit = async () => {
    if (isChecked && !(await validate())) return
    // The save starts once, here. The same promise is awaited below for the reason of a refusal
    // and then handed to `tellOutcome`, so neither use sends the request again.
    const work = saveAccount()
    const refusal = await work.then(() => undefined, errorWords)
    // An open dialog shows the refusal itself and stays open, so the user can correct the fields.
    // If it has been closed, the failed work goes on to `tellOutcome` instead, which gets the
    // words for it.
    if (refusal !== undefined && !life.aborted) {
      return setResult(<Alert tone="danger">{failed(refusal)}</Alert>)
    }
    if (!(await tellOutcome(work, t('toast.channelSaved', { name }), failed))) return
    toast.success(t('toast.channelConnecting', { name }))
    // The page's `onClose` clears whichever dialog is open. Calling it after this one has gone
    // could close another that the user has opened since.
    if (!life.aborted) onClose()
  }
  const change = (key: string, value: string) => {
    // Leaving out `result` removes the finding about the former values.
    setForm({ changes: { ...changes, [key]: value } })
  }

  return (
    <FormDialog
      title={t(isStored ? 'dialog.updateTitle' : 'dialog.configureTitle', { name })}
      description={isStored ? t('dialog.existingDesc') : description}
      saving={saving}
      onSubmit={() => void save(submit)}
      onClose={onClose}
      result={result}
      buttons={
        stored && (
          <>
            {isChecked && (
              <DialogButton
                variant="secondary"
                busy={checking}
                busyText={t('dialog.validating')}
                disabled={saving}
                onClick={() => void check(validate)}
              >
                {t('dialog.validateConfig')}
              </DialogButton>
            )}
            <DialogButton
              type="submit"
              busy={saving}
              busyText={t('dialog.validatingAndSaving')}
              disabled={!isComplete || !isUsable}
            >
              {t(isStored ? 'dialog.updateAndReconnect' : 'dialog.saveAndConnect')}
            </DialogButton>
          </>
        )
      }
    >
      {stored ? (
        <>
          {isStored && <p className="muted">{t('dialog.existingHint')}</p>}
          <ChannelGuide channelType={channelType} description={isStored && description} />
          {idField}
          {configFields.map((field, index) => (
            <ChannelConfigField
              key={field.key}
              isFirst={index === 0 && !idField}
              channelType={channelType}
              field={field}
              value={values[field.key] ?? ''}
              onChange={value => change(field.key, value)}
            />
          ))}
        </>
      ) : (
        <WaitingLine>{t('dialog.loadingConfig')}</WaitingLine>
      )}
    </FormDialog>
  )
}

/** Answers the stored fields of an account; undefined when there is none. */
async function loadValues({ channelType, accountId }: OpenedAccount): Promise<Values | undefined> {
  // An empty account id is treated like an absent one.
  const { values } = await callRoute('GET /api/channels/config/*', {
    at: [channelType],
    query: { accountId: accountId || undefined },
  })
  return values
}

/** The stored fields of an account; undefined until they are loaded. */
function useStoredValues(
  { channelType, accountId, isStored }: OpenedAccount,
  onFailure: (error: unknown) => void,
): Values | undefined {
  // A new account has nothing to load and starts with an empty object, so its form shows at once.
  // For a stored one, undefined keeps the waiting line up and the buttons away.
  const [values, setValues] = useState<Values | undefined>(isStored ? undefined : {})
  const life = useLifetime()
  // The caller passes a new function at each render. As an effect event it needn't be a
  // dependency, which would load the fields again after every render.
  const fail = useEffectEvent(onFailure)
  useEffect(() => {
    if (!isStored) return
    // An account that no longer exists answers undefined, which becomes an empty form rather than
    // endless waiting.
    loadValues({ channelType, accountId }).then(
      (found = {}) => !life.aborted && setValues(found),
      (error: unknown) => !life.aborted && fail(error),
    )
  }, [channelType, accountId, isStored, life])
  return values
}

function ChannelConfigField({
  channelType,
  field: { key, type, required, envVar },
  isFirst,
  value,
  onChange,
}: {
  channelType: string
  field: ChannelField
  /**
   * The field takes the focus when the dialog's form appears. It is false for all fields when the
   * account id can be chosen, since that input takes the focus itself.
   */
  isFirst: boolean
  value: string
  onChange: (value: string) => void
}) {
  const { t } = useTranslation('channels')
  const texts = `meta.${channelType}.fields.${key}`
  // Passwords keep the characters as they were typed, while the text of other fields goes through
  // `halfWidth`.
  const Control = type === 'password' ? PasswordInput : Input
  // The empty default stands in for a missing text, which would otherwise show as its key. The
  // hint then leaves it out.
  const description = t(`${texts}.description`, '')
  return (
    <Field
      inMargin
      label={
        <>
          {t(`${texts}.label`)}
          {required && <span className="text-danger-text">&nbsp;*</span>}
        </>
      }
      hint={[description, envVar && t('dialog.envVar', { var: envVar })].filter(Boolean).join(' ')}
    >
      <Control
        ref={isFirst ? takeFocus : undefined}
        value={value}
        autoComplete="off"
        placeholder={t(`${texts}.placeholder`)}
        {...tidyWords(typed => (type === 'password' ? typed : halfWidth(typed)), onChange)}
      />
    </Field>
  )
}

function ValidationResult({ result: { valid, errors, warnings, details } }: { result: ChannelValidation }) {
  const { t } = useTranslation('channels')
  // Names that the check has found out about the bot, server and channel. Each may be absent and
  // is then skipped. They are listed only after a success, together with any warnings; a failure
  // lists its errors, and its warnings below a heading of their own.
  const found = [
    details?.botUsername && t('dialog.found.bot', { name: details.botUsername }),
    details?.guildName && t('dialog.found.server', { name: details.guildName }),
    details?.channelName && t('dialog.found.channel', { name: details.channelName }),
  ].filter(Boolean)
  const list = (lines: readonly unknown[]) => (
    <ul>
      {lines.map(line => (
        <li key={String(line)}>{String(line)}</li>
      ))}
    </ul>
  )
  if (valid) {
    return (
      <Alert tone="success" title={t('dialog.credentialsVerified')}>
        {list([...warnings.map(errorWords), ...found])}
      </Alert>
    )
  }
  return (
    <Alert tone="danger" title={t('dialog.validationFailed')}>
      {list(errors.map(errorWords))}
      {warnings.length > 0 && (
        <>
          <b>{t('dialog.warnings')}</b>
          {list(warnings.map(errorWords))}
        </>
      )}
    </Alert>
  )
}
