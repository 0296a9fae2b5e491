import { useTranslation } from 'react-i18next'
import { Avatar } from '../../shell/components/Avatar'
import { Desk } from '../../shell/components/Page'
import { UserCard } from './UserCard'

export function AccountSettings() {
  const { t } = useTranslation('settings')
  return (
    <Desk>
      <UserCard picture={<Avatar size={56} alt={t('account.avatarAlt')} />} />
    </Desk>
  )
}
