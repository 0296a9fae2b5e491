import { useEffect, useEffectEvent, useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { refreshBoundList } from '../../device/bound-devices'
import { DevicePicture } from '../../device/DevicePicture'
import { isDeviceOnline } from '../../device/live-usb-sn'
import { awaitKit } from '../../device/usb-presence-controller'
import { scanUsbDevices, type ScannedUsbDevice } from '../../device/usb-device-scan'
import { pictureOf, serialNumberOf, useDeviceStore, type StoreDevice } from '../../base/cloud/device-store'
import { Badge } from '../../base/components/Badge'
import { DialogClose, ModalDialog } from '../../base/dialogs/ModalDialog'
import { withLabel } from '../../base/i18n/with-label'
import { ensureMeetingDeviceToken, findPluggedKit, selectPluggedKit } from './meeting-kit'
import { tellMeetingNotice } from './meeting-notices'
import './session.css'

/** Waits for one of the user's kits to be plugged in, and says why another one can't be used. */
export function MeetingDeviceConnectDialog({
  onClose,
  onDeviceReady,
}: {
  onClose: () => void
  onDeviceReady: (device: StoreDevice) => void
}) {
  const { t } = useTranslation()
  const boundList = useDeviceStore(state => state.boundList)
  const isListThere = useDeviceStore(state => state.boundListState === 'there')
  const liveUsbSn = useDeviceStore(state => state.liveUsbSn)
  /** "" until somebody knows it; undefined when the plugged kit isn't the user's. */
  const token = useDeviceStore(state => findPluggedKit(state)?.deviceToken)
  const isOwn = token !== undefined
  const [scanned, setScanned] = useState<ScannedUsbDevice>()
  const missing = boundList.filter(device => !isDeviceOnline(device, liveUsbSn))
  const unusable = isListThere && !isOwn && scanned?.deviceSn === liveUsbSn ? scanned : undefined

  useEffect(awaitKit, [])
  useEffect(() => {
    if (!liveUsbSn || isOwn) return
    if (isListThere) return void scanUsbDevices().then(([kit]) => setScanned(kit))
    // Without the list nobody knows whose the plugged kit is.
    const asked = new AbortController()
    void refreshBoundList().then(() => {
      const isFailed = useDeviceStore.getState().boundListState === 'failed'
      if (isFailed && !asked.signal.aborted) tellMeetingNotice('createFailed', null)
    })
    return () => asked.abort()
  }, [liveUsbSn, isOwn, isListThere, boundList])

  const ready = useEffectEvent(onDeviceReady)
  // Not whenever the list is loaded: a binding that fails loads it, too, and would be tried for ever.
  useEffect(() => {
    const device = selectPluggedKit()
    if (!device) return
    const asked = new AbortController()
    void ensureMeetingDeviceToken(device).then(known => {
      if (asked.signal.aborted) return
      if (known) ready(device)
      else tellMeetingNotice('createFailed', null)
    })
    return () => asked.abort()
  }, [liveUsbSn, token])

  return (
    <ModalDialog
      open
      title={t('devices.ipc.meetingDeviceNotConnectedTitle')}
      description={t('devices.ipc.meetingDeviceNotConnectedDesc')}
      cardClassName="connect-device"
    >
      <ul>
        {(missing.length ? missing : boundList).map(device => (
          <KitRow
            key={device.deviceId}
            name={device.deviceName}
            sn={serialNumberOf(device)}
            picture={pictureOf(device)}
          >
            <Badge sign="dot">{t('devices.activity.inactive')}</Badge>
          </KitRow>
        ))}
      </ul>
      {unusable && (
        <>
          <h3 className="connect-device-others">{t('devices.ipc.meetingDeviceConnectedSection')}</h3>
          <ul>
            <KitRow name={unusable.name} sn={unusable.deviceSn} picture={unusable.imageUrl}>
              <span className="text-danger-text">
                {t(
                  unusable.bindState === 'others'
                    ? 'devices.ipc.meetingDeviceBoundToOthers'
                    : 'devices.bindStatus.unbound',
                )}
              </span>
            </KitRow>
          </ul>
        </>
      )}
      <DialogClose onClick={onClose} />
    </ModalDialog>
  )
}

function KitRow({
  name,
  sn,
  picture,
  children,
}: {
  name?: string
  sn: string
  picture?: string
  /** Why this kit can't record. */
  children: ReactNode
}) {
  const { t } = useTranslation()
  return (
    <li className="connect-device-kit">
      <DevicePicture url={picture} />
      <div className="spacer">
        <p className="row-title">{name?.trim() || t('devices.management.defaultDeviceName')}</p>
        <p className="row-meta">{withLabel(t('devices.management.snLabel'), sn)}</p>
      </div>
      {children}
    </li>
  )
}
