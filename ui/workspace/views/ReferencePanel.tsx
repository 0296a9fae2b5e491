import { X } from 'lucide-react'
import { useEffect, useId, type ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../../base/components/Button'
import { useEscape } from './use-escape'

/** A panel above the composer, in which meetings or files for the next question are picked. */
export function ReferencePanel({
  title,
  hint,
  onClose,
  children,
}: {
  title: string
  hint: string
  onClose: () => void
  children: ReactNode
}) {
  const { t } = useTranslation()
  const titleId = useId()
  const panel = useEscape<HTMLElement>(onClose)
  useEffect(() => panel.current?.focus(), [panel])
  return (
    <section ref={panel} tabIndex={-1} className="picker-panel" aria-labelledby={titleId}>
      <header>
        <h2 id={titleId}>{title}</h2>
        <p>{hint}</p>
        <IconButton small icon={X} label={t('meetingWorkspace.composer.closePanel')} onClick={onClose} />
      </header>
      {children}
    </section>
  )
}
