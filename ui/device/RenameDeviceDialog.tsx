import { useId, useState, type SyntheticEvent } from 'react'
import { useTranslation } from 'react-i18next'
import type { CloudDevice } from '../shell/api/device-store'
import { classes } from '../shell/components/classes'
import { Field, Input } from '../shell/components/Input'
import { DialogButton, DialogFooter, ModalDialog } from '../shell/dialogs/ModalDialog'
import { useDeviceLine } from './device-texts'

const DEVICE_NAME_MAX_LENGTH = 10

/** Characters outside the basic plane count once. */
const truncateDeviceName = (name: string): string =>
  Array.from(name).slice(0, DEVICE_NAME_MAX_LENGTH).join('')

export function RenameDeviceDialog({
  device,
  onSave,
  onCancel,
}: {
  device: CloudDevice
  onSave: (name: string) => void
  onCancel: () => void
}) {
  const { t } = useTranslation()
  const form = useId()
  const line = useDeviceLine(device)
  const [name, setName] = useState(() => truncateDeviceName(device.deviceName?.trim() ?? ''))
  const length = Array.from(name).length
  const full = length === DEVICE_NAME_MAX_LENGTH

  const save = (event: SyntheticEvent) => {
    event.preventDefault()
    onSave(name.trim())
  }
  return (
    <ModalDialog
      open
      kind="input"
      title={t('devices.dialog.renameTitle')}
      description={line}
      onEscape={onCancel}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={onCancel}>
            {t('actions.cancel')}
          </DialogButton>
          <DialogButton type="submit" form={form} disabled={!name.trim()}>
            {t('actions.save')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <form id={form} onSubmit={save}>
        <Field
          label={t('devices.dialog.deviceName')}
          error={full && t('devices.dialog.nameMaxLength', { count: DEVICE_NAME_MAX_LENGTH })}
        >
          <Input
            value={name}
            placeholder={t('devices.dialog.deviceNamePlaceholder')}
            onChange={event => setName(truncateDeviceName(event.target.value))}
            after={
              <span className={classes('input-counter', full && 'text-danger-text')}>
                {length}/{DEVICE_NAME_MAX_LENGTH}
              </span>
            }
          />
        </Field>
      </form>
    </ModalDialog>
  )
}
