import { useTranslation } from 'react-i18next'
import { serialNumberOf, type CloudDevice } from '../base/cloud/device-store'
import { withLabel } from '../base/i18n/with-label'
import { resolveDeviceModel } from './bound-devices'

export function useDeviceName({ deviceName }: CloudDevice): string {
  const { t } = useTranslation()
  return deviceName?.trim() || t('devices.management.defaultDeviceName')
}

/** Model and serial number, as far as they are known. */
export function useDeviceLine(device: CloudDevice): string {
  const { t } = useTranslation()
  const serialNumber = serialNumberOf(device)
  return [
    resolveDeviceModel(device),
    serialNumber && withLabel(t('devices.management.snLabel'), serialNumber),
  ]
    .filter(Boolean)
    .join(' | ')
}
