import { Pencil } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../base/cloud/auth-store'
import { IconButton } from '../../base/components/Button'
import { Tooltip } from '../../base/components/Tooltip'
import { UserCard } from '../account/UserCard'
import { AvatarPicker } from './AvatarPicker'
import { UsernameEdit } from './UsernameEdit'

/** The user's card, with buttons to change picture and name. */
export function EditableUserCard() {
  const { t } = useTranslation('settings', { keyPrefix: 'account' })
  const avatar = useAuthStore(state => state.user?.avatar)
  const [editing, setEditing] = useState<'avatar' | 'name'>()
  const close = () => setEditing(undefined)
  return (
    <>
      <UserCard
        picture={
          <Tooltip explains label={t('avatarDialog.title')}>
            <button
              type="button"
              className="avatar avatar-56"
              aria-label={t('avatarAlt')}
              onClick={() => setEditing('avatar')}
            >
              {avatar && <img src={avatar} alt={t('avatarAlt')} draggable={false} />}
            </button>
          </Tooltip>
        }
        edit={
          <IconButton small icon={Pencil} label={t('nameDialog.title')} onClick={() => setEditing('name')} />
        }
      />
      {editing === 'avatar' && <AvatarPicker onClose={close} />}
      {editing === 'name' && <UsernameEdit onClose={close} />}
    </>
  )
}
