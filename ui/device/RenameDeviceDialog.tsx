import { useTranslation } from 'react-i18next'
import type { CloudDevice } from '../base/cloud/device-store'
import { NameDialog } from '../base/dialogs/NameDialog'
import { useDeviceLine } from './device-texts'

const DEVICE_NAME_MAX_LENGTH = 10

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
  return (
    <NameDialog
      title={t('devices.dialog.renameTitle')}
      description={useDeviceLine(device)}
      label={t('devices.dialog.deviceName')}
      placeholder={t('devices.dialog.deviceNamePlaceholder')}
      name={device.deviceName?.trim() ?? ''}
      limit={{
        length: DEVICE_NAME_MAX_LENGTH,
        hint: t('devices.dialog.nameMaxLength', { count: DEVICE_NAME_MAX_LENGTH }),
      }}
      saveText={t('actions.save')}
      onSave={onSave}
      onClose={onCancel}
    />
  )
}
