import { useId, useState, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { classes } from '../components/classes'
import { Field, Input } from '../components/Input'
import { tidyWords } from '../components/tidy-words'
import { DialogButton, DialogFooter, ModalDialog } from './ModalDialog'

/** Asks for a new name of something. Names are counted as people count them: an emoji is one character. */
export function NameDialog({
  title,
  description,
  label,
  placeholder,
  name: present,
  limit,
  error,
  saving = false,
  canSave = true,
  saveText,
  savingText,
  onSave,
  onClose,
}: {
  title: string
  description?: ReactNode
  label?: string
  placeholder: string
  name: string
  /** The longest allowed name, and the hint that is shown once it is reached. */
  limit?: { length: number; hint: string }
  error?: string
  saving?: boolean
  /** False while something that saving needs is still being loaded. */
  canSave?: boolean
  saveText: string
  /** Shown on the save button while the name is being saved. */
  savingText?: string
  onSave: (name: string) => void
  onClose: () => void
}) {
  const { t } = useTranslation()
  const form = useId()
  const shorten = (text: string) => (limit ? Array.from(text).slice(0, limit.length).join('') : text)
  const [name, setName] = useState(() => shorten(present))
  const length = Array.from(name).length
  const full = length === limit?.length
  return (
    <ModalDialog
      open
      kind="input"
      title={title}
      description={description}
      onEscape={saving ? undefined : onClose}
      footer={
        <DialogFooter>
          <DialogButton variant="secondary" disabled={saving} onClick={onClose}>
            {t('actions.cancel')}
          </DialogButton>
          <DialogButton
            type="submit"
            form={form}
            disabled={!canSave || !name.trim()}
            busy={saving}
            busyText={savingText}
          >
            {saveText}
          </DialogButton>
        </DialogFooter>
      }
    >
      <form
        id={form}
        onSubmit={event => {
          event.preventDefault()
          if (canSave && !saving && name.trim()) onSave(name.trim())
        }}
      >
        <Field label={label} error={error ?? (full && limit?.hint)}>
          <Input
            value={name}
            readOnly={saving}
            placeholder={placeholder}
            aria-label={label ? undefined : title}
            {...tidyWords(shorten, setName)}
            onFocus={event => event.target.select()}
            after={
              limit && (
                <span className={classes('input-counter', full && 'text-danger-text')}>
                  {length}/{limit.length}
                </span>
              )
            }
          />
        </Field>
      </form>
    </ModalDialog>
  )
}
