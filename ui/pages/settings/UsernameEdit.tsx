import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../shell/api/auth-store'
import { sessionNumber } from '../../shell/api/session-token'
import { userService } from '../../shell/api/user-service'
import { Field, Input } from '../../shell/components/Input'
import { useBusy } from '../../shell/components/use-busy'
import { DialogButton, DialogFooter, ModalDialog } from '../../shell/dialogs/ModalDialog'

const MAX_USERNAME_LENGTH = 30

export function UsernameEdit({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('settings')
  const { user, setUsername } = useAuthStore()
  const [name, setName] = useState(user?.name ?? '')
  const [failed, setFailed] = useState(false)
  const [saving, run] = useBusy()
  const formId = useId()

  const userId = user?.userId
  const username = name.trim()
  const complete = Boolean(userId && username)
  const full = name.length >= MAX_USERNAME_LENGTH

  const save = async () => {
    if (!userId || !username) return
    setFailed(false)
    const session = sessionNumber()
    try {
      const saved = await userService.updateUserInfo({ userId, username })
      if (session === sessionNumber()) setUsername(saved.username?.trim() || username)
      onClose()
    } catch (error) {
      console.error('[UsernameEdit] updateUserInfo failed:', error)
      setFailed(true)
    }
  }

  const limit = full && t('account.nameDialog.maxLengthHint', { max: MAX_USERNAME_LENGTH })
  return (
    <ModalDialog
      open
      kind="input"
      title={t('account.nameDialog.title')}
      onEscape={saving ? undefined : onClose}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" disabled={saving} onClick={onClose}>
            {t('common:actions.cancel')}
          </DialogButton>
          <DialogButton type="submit" form={formId} disabled={!complete} busy={saving}>
            {t('account.nameDialog.save')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <form
        id={formId}
        onSubmit={event => {
          event.preventDefault()
          void run(save)
        }}
      >
        <Field
          label={t('account.nameDialog.label')}
          error={failed ? t('account.nameDialog.saveFailed') : limit}
        >
          <Input
            placeholder={t('account.nameDialog.placeholder')}
            maxLength={MAX_USERNAME_LENGTH}
            value={name}
            onChange={event => setName(event.target.value)}
            after={
              <span className={full ? 'input-counter text-danger-text' : 'input-counter'}>
                {name.length}/{MAX_USERNAME_LENGTH}
              </span>
            }
          />
        </Field>
      </form>
    </ModalDialog>
  )
}
