/*
 * Fills the account page with the user card and a bundled picture. Nothing is passed as `edit`, so
 * the name stands alone.
 */
import { useTranslation } from 'react-i18next'
import { Desk } from '../../base/components/Page'
import standardPicture from '../../base/pictures/avatar.svg'
import { UserCard } from './UserCard'

export function AccountSettings() {
  // The title's `common:` prefix reaches outside this namespace.
  const { t } = useTranslation('settings')
  return (
    <Desk title={t('common:sidebar.navAccountBar')}>
      <UserCard
        picture={
          <span className="avatar avatar-56">
            <img src={standardPicture} alt={t('account.avatarAlt')} draggable={false} />
          </span>
        }
      />
    </Desk>
  )
}
