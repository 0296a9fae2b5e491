import { useTranslation } from 'react-i18next'
import { Desk } from '../../shell/components/Page'
import standardPicture from '../../shell/pictures/avatar.svg'
import { UserCard } from './UserCard'

export function AccountSettings() {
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
