import { TriangleAlert, X } from 'lucide-react'
import { useCallback, useLayoutEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '../components/Button'
import { classes } from '../components/classes'
import { setOfflineBannerBottom } from './banner-bottom'
import { useNetworkOnline } from '../cloud/network'

/** How far a page moves its content down while the banner shows. */
export const OFFLINE_BANNER_HEIGHT = 40

export function OfflineBanner({ className, onClose }: { className?: string; onClose: () => void }) {
  const { t } = useTranslation()
  const banner = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const element = banner.current
    if (!element) return
    const measure = () => setOfflineBannerBottom(Math.round(element.getBoundingClientRect().bottom))
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    window.addEventListener('resize', measure)
    return () => {
      observer.disconnect()
      window.removeEventListener('resize', measure)
      setOfflineBannerBottom(0)
    }
  }, [])

  return (
    <div ref={banner} role="alert" className={classes('banner', className)}>
      <TriangleAlert className="icon" />
      <span>{t('errors.offlineBanner')}</span>
      <IconButton icon={X} label={t('actions.close')} onClick={onClose} />
    </div>
  )
}

/**
 * Whether the banner is due: from the moment the web view or the service process reports the network
 * gone until it is back. A dismissed banner comes again with the next loss.
 */
export function useOfflineBanner(): { visible: boolean; dismiss: () => void } {
  const online = useNetworkOnline()
  const [dismissed, setDismissed] = useState(false)
  if (online && dismissed) setDismissed(false)
  const dismiss = useCallback(() => setDismissed(true), [])
  return { visible: !online && !dismissed, dismiss }
}
