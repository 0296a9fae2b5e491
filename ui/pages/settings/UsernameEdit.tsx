/*
 * Lets the user change the account's name in a dialog. Saving sends the name to the user service,
 * copies the answer into the auth store and closes the dialog. After a failure the dialog stays
 * open with a message, so the user can try again.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../base/cloud/auth-store'
import { sessionSignal } from '../../base/cloud/session-token'
import { userService } from '../../base/cloud/user-service'
import { useBusy } from '../../base/components/use-busy'
import { NameDialog } from '../../base/dialogs/NameDialog'

const MAX_USERNAME_LENGTH = 30

export function UsernameEdit({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('settings')
  const user = useAuthStore(state => state.user)
  const [failed, setFailed] = useState(false)
  const [saving, run] = useBusy()

  const save = async (username: string) => {
    // Without an id there is no account to update, so nothing is sent and the dialog stays as it
    // is.
    if (!user?.userId) return
    setFailed(false)
    // Taken before the request, so that it belongs to the session that asked. If it is aborted
    // when the answer comes, the name is not written into the store.
    const session = sessionSignal()
    try {
      const saved = await userService.updateUserInfo({ userId: user.userId, username })
      // The service's own version of the name wins. If that is missing or blank, the name that was
      // sent is used.
      if (!session.aborted) useAuthStore.getState().setUsername(saved.username?.trim() || username)
      onClose()
    } catch (error) {
      console.error('[UsernameEdit] updateUserInfo failed:', error)
      setFailed(true)
    }
  }
  return (
    <NameDialog
      title={t('account.nameDialog.title')}
      label={t('account.nameDialog.label')}
      placeholder={t('account.nameDialog.placeholder')}
      name={user?.name ?? ''}
      limit={{
        length: MAX_USERNAME_LENGTH,
        hint: t('account.nameDialog.maxLengthHint', { max: MAX_USERNAME_LENGTH }),
      }}
      error={failed ? t('account.nameDialog.saveFailed') : undefined}
      saving={saving}
      // The user's id, which saving needs, comes with the profile.
      canSave={Boolean(user?.userId)}
      saveText={t('account.nameDialog.save')}
      onSave={name => void run(() => save(name))}
      onClose={onClose}
    />
  )
}
