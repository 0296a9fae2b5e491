import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { ExpandColumnButton } from '../base/chrome/ColumnButtons'

/** The frame of a page that sets up the agent runtime. Its button brings back the hidden column of such pages. */
export function RuntimeSheet({ children }: { children: ReactNode }) {
  const { t } = useTranslation()
  return (
    <main className="sheet relative">
      <ExpandColumnButton label={t('sidebar.systemSettings')} />
      {children}
    </main>
  )
}
