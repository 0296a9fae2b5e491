import type { ChannelView } from '#contract/messaging-channels'
import type { CronJobInput, CronJobView } from '#contract/scheduled-tasks'
import { Check } from 'lucide-react'
import { useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { Choices } from '../../base/components/Choices'
import { Field, Input, TextArea } from '../../base/components/Input'
import { Switch } from '../../base/components/Toggles'
import { useBusy } from '../../base/components/use-busy'
import { useLifetime } from '../../base/components/use-lifetime'
import { FormDialog } from '../../base/dialogs/FormDialog'
import { DialogButton } from '../../base/dialogs/ModalDialog'
import { tellOutcome } from '../../base/tell-outcome'
import { deliveryOf, deliveryOptions } from './delivery'
import { DeliveryFields } from './DeliveryFields'
import { ScheduleField } from './ScheduleField'
import { draftOf, findFault, inputOf, type FaultyField, type TaskDraft } from './task-draft'

/** Makes a task, or changes `job`. */
export function CronTaskDialog({
  job,
  channels,
  onSave,
  onClose,
}: {
  job?: CronJobView | undefined
  channels: readonly ChannelView[]
  onSave: (input: CronJobInput) => Promise<unknown>
  onClose: () => void
}) {
  const { t } = useTranslation('cron')
  const { t: tCommon } = useTranslation()
  const [draft, setDraft] = useState(() => draftOf(job))
  const life = useLifetime()
  const [saving, save] = useBusy()
  /** The field at which a complaint stands, until the user changes something. */
  const [fault, setFault] = useState<FaultyField>()
  const change = (changes: Partial<TaskDraft>) => {
    setDraft(before => ({ ...before, ...changes }))
    setFault(undefined)
  }
  const { name, message, enabled, delivery } = draft
  const options = deliveryOptions(delivery, channels)

  const submit = (form: HTMLFormElement) => {
    const input = inputOf(draft, deliveryOf(delivery, options), job)
    const found = findFault(input)
    if (!found) return void save(() => send(input))
    flushSync(() => setFault(found))
    form.querySelector<HTMLElement>('[aria-invalid="true"]')?.focus()
  }

  const send = async (input: CronJobInput) => {
    const work = onSave(input)
    const failed = (reason: string) => `Error: ${reason}`
    const isDone = await tellOutcome(work, t(job ? 'toast.updated' : 'toast.created'), failed)
    if (isDone && !life.aborted) onClose()
  }

  return (
    <FormDialog
      title={t(job ? 'dialog.editTitle' : 'dialog.createTitle')}
      description={t('dialog.description')}
      saving={saving}
      onSubmit={submit}
      onClose={onClose}
      buttons={
        <>
          <DialogButton variant="secondary" onClick={onClose}>
            {tCommon('actions.cancel')}
          </DialogButton>
          <DialogButton type="submit" icon={Check} busy={saving} busyText={tCommon('status.saving')}>
            {t(job ? 'dialog.saveChanges' : 'dialog.createTitle')}
          </DialogButton>
        </>
      }
    >
      <Field inMargin label={t('dialog.taskName')} error={fault === 'name' && t('toast.nameRequired')}>
        <Input
          value={name}
          placeholder={t('dialog.taskNamePlaceholder')}
          onChange={event => change({ name: event.target.value })}
        />
      </Field>
      <Field inMargin label={t('dialog.message')} error={fault === 'message' && t('toast.messageRequired')}>
        <TextArea
          rows={3}
          value={message}
          placeholder={t('dialog.messagePlaceholder')}
          onChange={event => change({ message: event.target.value })}
        />
      </Field>
      <ScheduleField
        draft={draft}
        job={job}
        error={fault === 'schedule' && t('toast.scheduleRequired')}
        onChange={change}
      />
      <Field inMargin label={t('dialog.deliveryTitle')}>
        <p className="form-line">{t('dialog.deliveryDescription')}</p>
        <Choices
          label={t('dialog.deliveryTitle')}
          value={delivery.mode}
          options={[
            {
              value: 'none',
              label: t('dialog.deliveryModeNone'),
              text: t('dialog.deliveryModeNoneDesc'),
            },
            {
              value: 'announce',
              label: t('dialog.deliveryModeAnnounce'),
              text: t('dialog.deliveryModeAnnounceDesc'),
            },
          ]}
          onChange={mode => change({ delivery: { ...delivery, mode } })}
        />
        {delivery.mode === 'announce' && (
          <DeliveryFields
            draft={delivery}
            options={options}
            fault={fault}
            onChange={changes => change({ delivery: { ...delivery, ...changes } })}
          />
        )}
      </Field>
      <Field inMargin label={t('dialog.enableImmediately')}>
        <div className="form-line">
          {t('dialog.enableImmediatelyDesc')}
          <Switch checked={enabled} onChange={value => change({ enabled: value })} />
        </div>
      </Field>
    </FormDialog>
  )
}
