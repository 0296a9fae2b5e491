/*
 * Draws the user in the auth store as a card, around a picture that the caller supplies. The
 * button only opens the logout dialog through its store; the card itself ends no session.
 */
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../base/cloud/auth-store'
import { Button } from '../../base/components/Button'
import { useLogoutDialogStore } from '../../base/dialogs/logout-dialog-store'

/** Shows who is signed in, with a button to sign out. `edit` stands after the name. */
export function UserCard({ picture, edit }: { picture: ReactNode; edit?: ReactNode }) {
  const { t } = useTranslation('settings', { keyPrefix: 'account' })
  // Without a user the name is undefined and the email empty. The heading then falls through:
  // name, the email's part before the "@", the default text.
  const { name, email = '' } = useAuthStore(state => state.user) ?? {}
  const openLogoutDialog = useLogoutDialogStore(state => state.openDialog)
  return (
    <section className="user-card">
      {picture}
      <div className="spacer">
        <p className="user-name">
          {name || email.split('@')[0] || t('defaultUsername')}
          {edit}
        </p>
        <p className="muted">{email}</p>
      </div>
      <Button variant="secondary" onClick={openLogoutDialog}>
        {t('logout')}
      </Button>
    </section>
  )
}
