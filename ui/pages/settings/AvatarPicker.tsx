import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '../../base/cloud/auth-store'
import { sessionSignal } from '../../base/cloud/session-token'
import { userService } from '../../base/cloud/user-service'
import { classes } from '../../base/components/classes'
import { useBusy } from '../../base/components/use-busy'
import { DialogButton, DialogFooter, ModalDialog } from '../../base/dialogs/ModalDialog'

/** A row of placeholders while the pictures are loading. */
const PLACES = [1, 2, 3, 4, 5, 6]

/** Lets the user choose among the pictures that the cloud offers. */
export function AvatarPicker({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation('settings', { keyPrefix: 'account.avatarDialog' })
  const { t: tCommon } = useTranslation()
  const current = useAuthStore(state => state.user?.avatar ?? '')
  const [pictures, setPictures] = useState<string[]>()
  // The standard picture is part of the application: the cloud couldn't save its address.
  const [selected, setSelected] = useState(current.startsWith('data:') ? '' : current)
  const [error, setError] = useState<'loadFailed' | 'saveFailed'>()

  useEffect(() => {
    userService.getAvatarList().then(setPictures, (reason: unknown) => {
      console.error('[AvatarPicker] getAvatarList failed:', reason)
      setPictures([])
      setError('loadFailed')
    })
  }, [])

  const [saving, run] = useBusy()
  const save = async () => {
    setError(undefined)
    const session = sessionSignal()
    try {
      await userService.updateAvatar({ avatarUrl: selected })
      if (!session.aborted) useAuthStore.getState().setAvatar(selected)
      onClose()
    } catch (reason) {
      console.error('[AvatarPicker] updateAvatar failed:', reason)
      setError('saveFailed')
    }
  }

  const preview = selected || current
  return (
    <ModalDialog
      open
      kind="plain"
      title={t('title')}
      onEscape={saving ? undefined : onClose}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" disabled={saving} onClick={onClose}>
            {tCommon('actions.cancel')}
          </DialogButton>
          <DialogButton disabled={!selected} busy={saving} onClick={() => void run(save)}>
            {t('save')}
          </DialogButton>
        </DialogFooter>
      }
    >
      <div className="avatar-preview">
        <span className="avatar avatar-80">{preview && <img src={preview} alt="" draggable={false} />}</span>
        {preview && <Check className="icon" />}
        <p className="row-meta">{t('previewLabel')}</p>
      </div>
      <h3 className="field-label">{t('chooseLabel')}</h3>
      {!pictures && (
        <output className="avatar-grid" aria-label={tCommon('status.loading')}>
          {PLACES.map(place => (
            <span key={place} className="avatar avatar-56" />
          ))}
        </output>
      )}
      {pictures?.length === 0 && (
        <p className={classes('mt-2', error ? 'text-danger-text' : 'muted')}>{t(error ?? 'empty')}</p>
      )}
      {pictures && pictures.length > 0 && (
        <div className="avatar-grid">
          {pictures.map((url, index) => (
            <button
              key={url}
              type="button"
              className="avatar avatar-56"
              aria-label={`${t('chooseLabel')} ${index + 1}`}
              aria-pressed={url === selected}
              aria-disabled={saving || undefined}
              onClick={() => saving || setSelected(url)}
            >
              <img src={url} alt="" draggable={false} />
            </button>
          ))}
        </div>
      )}
      {/* Always has room for the error, so that the buttons don't move when it appears */}
      {pictures?.length !== 0 && (
        <p role="alert" className="min-h-5 text-danger-text">
          {error && t(error)}
        </p>
      )}
    </ModalDialog>
  )
}
