import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { WaitingLine } from '../../base/components/Waiting'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'
import { useUpdateStore } from '../../base/stores/update-store'

/** A dialog over every page while an update is being installed. */
export function InstallNotice() {
  const installing = useUpdateStore(state => state.status === 'installing')
  return installing && <Notice />
}

/** Closing the dialog doesn't stop the installation. */
function Notice() {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance' })
  const [open, setOpen] = useState(true)
  const close = () => setOpen(false)
  return (
    <ModalDialog
      open={open}
      kind="plain"
      title={t('installModalTitle')}
      description={`${t('installModalText1')}\n${t('installModalText2')}`}
      onEscape={close}
      footer={
        <DialogFooter>
          <DialogButton onClick={close}>{t('installModalAcknowledge')}</DialogButton>
        </DialogFooter>
      }
    >
      <WaitingLine>{t('installModalStatus')}</WaitingLine>
    </ModalDialog>
  )
}
