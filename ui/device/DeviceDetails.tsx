import { ChevronLeft, Info } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import {
  isDevice,
  pictureOf,
  serialNumberOf,
  useDeviceStore,
  type CloudDevice,
} from '../base/cloud/device-store'
import { Button } from '../base/components/Button'
import { Card } from '../base/components/Card'
import { Column } from '../base/components/Page'
import { takeFocus } from '../base/components/take-focus'
import { withLabel } from '../base/i18n/with-label'
import { resolveDeviceModel } from './bound-devices'
import { useDeviceName } from './device-texts'
import { OnlineBadge, RenameButton } from './DeviceList'
import { DevicePicture } from './DevicePicture'

export function DeviceDetails({
  device,
  onBack,
  onRename,
  onUnbind,
}: {
  device: CloudDevice
  onBack: () => void
  onRename: (device: CloudDevice) => void
  onUnbind: (device: CloudDevice) => void
}) {
  const { t } = useTranslation()
  const name = useDeviceName(device)
  const deviceSn = serialNumberOf(device)
  const introduction = useDeviceStore(({ devices }) =>
    devices.find(other => isDevice(other, deviceSn))?.productIntroduction?.trim(),
  )
  return (
    <div className="scroll">
      <Column className="device-details">
        <Button
          ref={takeFocus}
          variant="quiet"
          icon={ChevronLeft}
          title={t('actions.back')}
          className="device-details-back"
          onClick={onBack}
        >
          {t('devices.management.detailTitle')}
        </Button>
        <header className="device-details-head">
          <span className="device-picture">
            <DevicePicture url={pictureOf(device)} />
          </span>
          <div>
            <h1 className="page-title">
              {name}
              <RenameButton device={device} onRename={onRename} />
            </h1>
            <Fact label={t('devices.management.modelLabel')} value={resolveDeviceModel(device)} />
            <Fact label={t('devices.management.snLabel')} value={deviceSn} />
          </div>
          <OnlineBadge device={device} />
        </header>
        <Card icon={Info} title={t('devices.management.introLabel')}>
          <p className="prose mt-2">{introduction || t('devices.management.productIntroDesc')}</p>
        </Card>
        <Button variant="danger-quiet" className="mt-5" onClick={() => onUnbind(device)}>
          {t('devices.unbind')}
        </Button>
      </Column>
    </div>
  )
}

function Fact({ label, value }: { label: string; value: string }) {
  const shown = value || '—'
  return (
    <p>
      <span className="muted">{withLabel(label, shown).slice(0, -shown.length)}</span>
      {shown}
    </p>
  )
}
