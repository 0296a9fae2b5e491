import { useTranslation } from 'react-i18next'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'

/** Tells what is lost with the account, and asks whether to go on. */
export function DeregisterConfirmDialog({
  onCancel,
  onConfirm,
}: {
  onCancel: () => void
  onConfirm: () => void
}) {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance.deregister' })
  return (
    <ModalDialog
      open
      tone="danger"
      title={t('title')}
      description={
        <>
          {t('dialog.descPrefix')}
          <b className="font-medium text-danger-text">{t('dialog.descHighlight')}</b>
          {t('dialog.descSuffix')}
        </>
      }
      onEscape={onCancel}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" onClick={onCancel}>
            {t('dialog.cancel')}
          </DialogButton>
          <DialogButton variant="danger-quiet" onClick={onConfirm}>
            {t('dialog.confirm')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <ul className="grid list-disc gap-1 pl-5">
        <li>{t('dialog.items.meetings')}</li>
        <li>{t('dialog.items.devices')}</li>
        <li>{t('dialog.items.profile')}</li>
      </ul>
      <p className="notice">{t('dialog.notice')}</p>
    </ModalDialog>
  )
}
