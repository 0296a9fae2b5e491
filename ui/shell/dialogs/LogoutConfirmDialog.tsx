import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../cloud/auth-store'
import { ConfirmDialog } from './ConfirmDialog'
import { useLogoutDialogStore } from './dialog-stores'

export function LogoutConfirmDialog() {
  const { t } = useTranslation(['common', 'login'])
  const { open, closeDialog } = useLogoutDialogStore()

  return (
    <ConfirmDialog
      open={open}
      title={t('login:sidebar.userMenu.logoutDialogMessage')}
      cancelLabel={t('actions.cancel')}
      confirmLabel={t('login:sidebar.userMenu.logoutAction')}
      variant="destructive"
      // Signed out at once, which closes it; the cloud hears of it in its own time.
      onConfirm={() => useAuthStore.getState().logout()}
      onCancel={closeDialog}
      onError={error => console.error('[LogoutConfirm]', error)}
    />
  )
}
