/*
 * Wraps ConfirmDialog with a fixed danger look and fixed button labels, so that a caller supplies
 * the message and the handlers.
 */
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { ConfirmDialog } from '../base/dialogs/ConfirmDialog'

/**
 * Taken from ConfirmDialog's own props, so the handler types here can't drift away from it.
 */
type Question = Pick<ComponentProps<typeof ConfirmDialog>, 'onConfirm' | 'onCancel' | 'onError'>

/** Asks before something is deleted for good. */
export function DeleteQuestion({
  title,
  message,
  ...question
}: Question & { title?: string; message: string }) {
  const { t } = useTranslation()
  return (
    <ConfirmDialog
      open
      tone="danger"
      variant="destructive"
      title={title ?? t('dialogs.deleteTitle')}
      message={message}
      confirmLabel={t('actions.delete')}
      cancelLabel={t('actions.cancel')}
      {...question}
    />
  )
}
