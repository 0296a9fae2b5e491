import { Progress as Radix } from 'radix-ui'
import { useTranslation } from 'react-i18next'
import { classes } from './classes'

/** "lg" fills a page area with its spinner in the middle; "md" and "sm" stand inside buttons and lines. */
export function LoadingSpinner({ size = 'md' }: { size?: 'lg' | 'md' | 'sm' }) {
  const { t } = useTranslation()
  const ring = (
    <output className={classes('spinner', size !== 'sm' && 'spinner-26')} aria-label={t('status.loading')} />
  )
  return size === 'lg' ? <div className="grid h-full min-h-48 place-items-center">{ring}</div> : ring
}

/** A wait whose share is known, in percent. */
export function Progress({ value, label }: { value: number; label: string }) {
  return (
    <Radix.Root className="progress" value={value} aria-label={label}>
      <i style={{ width: `${value}%` }} />
    </Radix.Root>
  )
}

/** The place of text that is on its way: one bar for each width, in percent. */
export function Skeleton({ widths = [82, 68, 76] }: { widths?: number[] }) {
  return (
    <div className="skeleton" aria-hidden>
      {widths.map((width, index) => (
        <i key={index} style={{ width: `${width}%` }} />
      ))}
    </div>
  )
}
