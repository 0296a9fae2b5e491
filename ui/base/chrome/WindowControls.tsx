import { Copy, Minus, Square, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { apiRequest } from '../host/api-request'
import { Tooltip } from '../components/Tooltip'
import { IS_MAC } from './platform'

/** Buttons that minimize, maximize and close the window, where the system draws none. */
export function WindowControls(props: { onClose: () => void }) {
  return IS_MAC ? null : <Controls {...props} />
}

function Controls({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation()
  const [maximized, setMaximized] = useState(false)

  const readMaximized = () => apiRequest('window:isMaximized').then(setMaximized)
  const toggleMaximized = () => apiRequest('window:maximize').then(readMaximized)
  useEffect(() => {
    const follow = () => void readMaximized().catch(() => undefined)
    follow()
    // A double click on the title bar maximizes the window too.
    window.addEventListener('resize', follow)
    return () => window.removeEventListener('resize', follow)
  }, [])

  const buttons = [
    { label: t('titleBar.minimize'), icon: Minus, act: () => void apiRequest('window:minimize') },
    {
      label: t(maximized ? 'titleBar.restore' : 'titleBar.maximize'),
      icon: maximized ? Copy : Square,
      act: () => void toggleMaximized().catch(() => undefined),
    },
    { label: t('titleBar.close'), icon: X, act: onClose },
  ]
  return (
    <div className="window-controls">
      {buttons.map(({ label, icon: Icon, act }) => (
        <Tooltip key={label} label={label}>
          {/* Like the system's own window buttons, these are skipped by the Tab key. */}
          <button type="button" tabIndex={-1} aria-label={label} onClick={act}>
            <Icon className="icon" />
          </button>
        </Tooltip>
      ))}
    </div>
  )
}
