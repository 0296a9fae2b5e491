import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { useAuthStore } from '../cloud/auth-store'
import { ConfirmDialog } from './ConfirmDialog'
import { useLogoutDialogStore } from './dialog-stores'

export function LogoutConfirmDialog() {
  const { t } = useTranslation(['common', 'login'])
  const { open, closeDialog } = useLogoutDialogStore()
  const { pathname } = useLocation()
  const navigate = useNavigate()

  const signOut = async () => {
    // Signed out at once; the cloud hears of it in its own time.
    void useAuthStore.getState().logout()
    if (pathname !== '/') await navigate('/', { replace: true })
    closeDialog()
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
      onError={error => console.error('[LogoutConfirm]', error)}
    />
  )
}
