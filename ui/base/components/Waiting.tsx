import { useTranslation } from 'react-i18next'

/** "lg" fills a page area with its spinner in the middle. */
export function LoadingSpinner({ size = 'md' }: { size?: 'lg' | 'md' }) {
  const { t } = useTranslation()
  const ring = <output className="spinner spinner-26 spinner-late" aria-label={t('status.loading')} />
  return size === 'lg' ? <div className="grid h-full min-h-48 place-items-center">{ring}</div> : ring
}

/** Says what is being waited for. */
export const WaitingLine = ({ id, children }: { id?: string; children: string }) => (
  <p id={id} className="waiting">
    <span className="spinner" />
    {children}
  </p>
)
