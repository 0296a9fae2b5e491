import { Pencil, Webcam } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { pictureOf, useDeviceStore, type CloudDevice } from '../base/cloud/device-store'
import { Badge } from '../base/components/Badge'
import { IconButton } from '../base/components/Button'
import { Column, PageHead } from '../base/components/Page'
import { takeFocus } from '../base/components/take-focus'
import { DevicePicture } from './DevicePicture'
import { isDeviceOnline } from './live-usb-sn'
import { useDeviceLine, useDeviceName } from './device-texts'

export function DeviceList({
  devices,
  lastOpenedId,
  onOpen,
  onRename,
  children,
}: {
  devices: CloudDevice[]
  /** The device whose details were open last: it gets the focus. */
  lastOpenedId: string | undefined
  onOpen: (deviceId: string) => void
  onRename: (device: CloudDevice) => void
  /** The button that adds a device. */
  children: ReactNode
}) {
  const { t } = useTranslation()
  return (
    <>
      <PageHead title={t('devices.myDevices')}>{children}</PageHead>
      <div className="scroll">
        <Column className="pb-6">
          <h2 className="device-category">
            {t('devices.cameraCategory')}
            <Badge>{t('devices.deviceCount', { count: devices.length })}</Badge>
          </h2>
          <ul>
            {devices.map(device => (
              <DeviceRow
                key={device.deviceId}
                device={device}
                wasOpen={device.deviceId === lastOpenedId}
                onOpen={onOpen}
                onRename={onRename}
              />
            ))}
          </ul>
        </Column>
      </div>
    </>
  )
}

function DeviceRow({
  device,
  wasOpen,
  onOpen,
  onRename,
}: {
  device: CloudDevice
  wasOpen: boolean
  onOpen: (deviceId: string) => void
  onRename: (device: CloudDevice) => void
}) {
  const name = useDeviceName(device)
  const line = useDeviceLine(device)
  return (
    <li className="device">
      <span className="device-picture">
        <DevicePicture url={pictureOf(device)} fallback={<Webcam className="icon icon-24" />} />
      </span>
      <div className="spacer">
        <p className="device-name">
          <button
            ref={wasOpen ? takeFocus : undefined}
            type="button"
            className="device-open"
            onClick={() => onOpen(device.deviceId)}
          >
            {name}
          </button>
          <RenameButton device={device} onRename={onRename} />
        </p>
        {line && <p className="page-subtitle">{line}</p>}
      </div>
      <OnlineBadge device={device} />
    </li>
  )
}

export function RenameButton({
  device,
  onRename,
}: {
  device: CloudDevice
  onRename: (device: CloudDevice) => void
}) {
  const { t } = useTranslation()
  return (
    <IconButton
      small
      icon={Pencil}
      label={t('devices.dialog.renameTitle')}
      onClick={() => onRename(device)}
    />
  )
}

export function OnlineBadge({ device }: { device: CloudDevice }) {
  const { t } = useTranslation()
  const liveUsbSn = useDeviceStore(state => state.liveUsbSn)
  const online = isDeviceOnline(device, liveUsbSn)
  return (
    <Badge sign="dot" tone={online ? 'success' : undefined}>
      {t(online ? 'devices.activity.active' : 'devices.activity.inactive')}
    </Badge>
  )
}
