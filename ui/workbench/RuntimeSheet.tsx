import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { ExpandColumnButton } from '../base/chrome/ColumnButtons'

/** A page that sets up the agent runtime. The ways to the others of its kind may be hidden. */
export function RuntimeSheet({ children }: { children: ReactNode }) {
  const { t } = useTranslation()
  return (
    <main className="sheet relative">
      <ExpandColumnButton label={t('sidebar.systemSettings')} />
      {children}
    </main>
  )
}
