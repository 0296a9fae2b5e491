import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../cloud/auth-store'
import { noteSignOut } from '../cloud/session-token'
import { askBeforeExit } from './ask-before-exit'
import { ConfirmDialog } from './ConfirmDialog'
import { useLogoutDialogStore } from './logout-dialog-store'

export function LogoutConfirmDialog() {
  const { t } = useTranslation(['common', 'login'])
  const { open, closeDialog } = useLogoutDialogStore()
  const signOut = () => {
    closeDialog()
    noteSignOut()
    askBeforeExit(() => useAuthStore.getState().logout())
  }

  return (
    <ConfirmDialog
      open={open}
      title={t('login:sidebar.userMenu.logoutDialogMessage')}
      cancelLabel={t('actions.cancel')}
      confirmLabel={t('login:sidebar.userMenu.logoutAction')}
      variant="destructive"
      onConfirm={signOut}
      onCancel={closeDialog}
    />
  )
}
