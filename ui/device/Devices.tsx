import { Plus, Webcam } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { useDeviceStore, type CloudDevice } from '../base/cloud/device-store'
import { Button } from '../base/components/Button'
import { EmptyState } from '../base/components/Card'
import { LoadFailed } from '../base/components/LoadFailed'
import { Sheet } from '../base/components/Page'
import { useBusy } from '../base/components/use-busy'
import { LoadingSpinner } from '../base/components/Waiting'
import { ConfirmDialog } from '../base/dialogs/ConfirmDialog'
import { AddDeviceWizard } from './AddDeviceWizard'
import { refreshBoundList, renameDevice, unbindDevice } from './bound-devices'
import './device.css'
import { DeviceDetails } from './DeviceDetails'
import { DeviceList } from './DeviceList'
import { RenameDeviceDialog } from './RenameDeviceDialog'

/** The kits bound to the account. A list from an earlier visit is shown at once and refreshed behind it. */
export function Devices() {
  const { t } = useTranslation()
  const boundList = useDeviceStore(state => state.boundList)
  const listState = useDeviceStore(state => state.boundListState)
  const { key: visit } = useLocation()
  useEffect(() => void refreshBoundList(), [visit])
  const [openedId, setOpenedId] = useState<string>()
  /** The visit in which details were opened. The section's button on the rail begins another, with the list. */
  const [detailsVisit, setDetailsVisit] = useState<string>()
  const [renaming, setRenaming] = useState<CloudDevice>()
  const [unbinding, setUnbinding] = useState<CloudDevice>()
  const [adding, setAdding] = useState(false)
  const [submitting, submit] = useBusy()

  const rename = (device: CloudDevice, name: string) => {
    setRenaming(undefined)
    void submit(() => renameDevice(device, name))
  }
  const unbind = (device: CloudDevice) => {
    setUnbinding(undefined)
    void submit(async () => {
      if (await unbindDevice(device)) setDetailsVisit(undefined)
    })
  }
  const closeDetails = () => {
    setDetailsVisit(undefined)
    void refreshBoundList()
  }

  const add = () => setAdding(true)
  // The spinner keeps only the mouse off. What the user confirmed meanwhile wouldn't be carried out.
  const askForName = (device: CloudDevice) => submitting || setRenaming(device)
  const askToUnbind = (device: CloudDevice) => submitting || setUnbinding(device)
  const openDetails = (deviceId: string) => {
    setOpenedId(deviceId)
    setDetailsVisit(visit)
  }
  const shown = detailsVisit === visit && boundList.find(({ deviceId }) => deviceId === openedId)
  const view = () => {
    if (shown) {
      return (
        <DeviceDetails device={shown} onBack={closeDetails} onRename={askForName} onUnbind={askToUnbind} />
      )
    }
    if (boundList.length > 0) {
      return (
        <DeviceList devices={boundList} lastOpenedId={openedId} onOpen={openDetails} onRename={askForName}>
          <Button icon={Plus} onClick={add}>
            {t('devices.addDevice')}
          </Button>
        </DeviceList>
      )
    }
    if (listState === 'loading') return <LoadingSpinner size="lg" />
    if (listState === 'failed') return <LoadFailed onRetry={() => void refreshBoundList()} />
    return (
      <EmptyState icon={Webcam} title={t('devices.empty.title')} text={t('devices.empty.description')}>
        <Button onClick={add}>{t('devices.empty.add')}</Button>
      </EmptyState>
    )
  }
  return (
    <Sheet>
      {view()}
      {submitting && (
        <div className="overlay">
          <LoadingSpinner />
        </div>
      )}
      {renaming && (
        <RenameDeviceDialog
          device={renaming}
          onCancel={() => setRenaming(undefined)}
          onSave={name => rename(renaming, name)}
        />
      )}
      {unbinding && (
        <ConfirmDialog
          open
          title={t('devices.dialog.unbindTitle')}
          message={t('devices.dialog.unbindMessage')}
          confirmLabel={t('devices.dialog.unbindConfirm')}
          cancelLabel={t('actions.cancel')}
          variant="destructive"
          onConfirm={() => unbind(unbinding)}
          onCancel={() => setUnbinding(undefined)}
        />
      )}
      {adding && <AddDeviceWizard onClose={() => setAdding(false)} />}
    </Sheet>
  )
}
