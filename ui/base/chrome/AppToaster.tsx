import { X } from 'lucide-react'
import { useSyncExternalStore, type CSSProperties } from 'react'
import { useTranslation } from 'react-i18next'
import { Toaster } from 'sonner'
import { getOfflineBannerBottom, subscribeOfflineBannerBottom } from './banner-bottom'

const DISPLAY_MS = 2000
const GAP = 10
const TOP_WITHOUT_BANNER = 24
const GAP_BELOW_BANNER = 12
const BOTTOM = 16
/** A page's composer or player, above which notices begin; `components.css` gives it this name. */
const ABOVE_PAGE_FOOT = 'anchor(--page-foot top, 0px)'
/** The rail's edge: long words widen it. */
const BESIDE_RAIL = 'anchor(--side-rail right, var(--rail))'

const TOASTER_STYLE = {
  '--width': 'min(550px, calc(100vw - 48px))',
  fontFamily: 'var(--font)',
  zIndex: 'var(--z-toast)',
} as CSSProperties

export function useToastTopOffset(): number {
  const bottom = useSyncExternalStore(subscribeOfflineBannerBottom, getOfflineBannerBottom)
  return bottom > 0 ? bottom + GAP_BELOW_BANNER : TOP_WITHOUT_BANNER
}

/** Draws the toasts of the whole page; any code raises them with `toast.ts`. */
export function AppToaster() {
  const { t } = useTranslation()
  const top = useToastTopOffset()
  return (
    <Toaster
      ref={makeRoomForNotices}
      containerAriaLabel={t('common.notifications')}
      theme="light"
      position="top-center"
      duration={DISPLAY_MS}
      gap={GAP}
      expand
      offset={{
        top,
        left: `calc(${BESIDE_RAIL} + 4px)`,
        bottom: `calc(${ABOVE_PAGE_FOOT} + ${BOTTOM}px)`,
      }}
      mobileOffset={{ top }}
      visibleToasts={4}
      className="vask-toaster"
      style={TOASTER_STYLE}
      icons={{
        close: <X />,
        loading: <span className="spinner block" />,
        success: <ToastIcon color="#00b42a" path="m5.5 9.3 2.4 2.4 4.8-5" />,
        info: <ToastIcon color="#297fff" path="M9 8.3v4M9 5.6h.01" />,
        warning: <ToastIcon color="#f59e0b" path="M9 5.2v4.3M9 12.4h.01" />,
        error: <ToastIcon color="#ef4444" path="m6.3 6.3 5.4 5.4m0-5.4-5.4 5.4" />,
      }}
      toastOptions={{
        unstyled: true,
        closeButtonAriaLabel: t('actions.dismiss'),
        classNames: {
          toast: 'vask-toast toast',
          title: 'vask-toast__title',
          description: 'vask-toast__description',
          icon: 'vask-toast__icon',
          success: 'vask-toast--success',
          error: 'vask-toast--error',
          info: 'vask-toast--info',
          warning: 'vask-toast--warning',
          loading: 'vask-toast--info',
        },
      }}
    />
  )
}

/**
 * Notices lie over the end of a list or page until the user closes them. `--notices` tells the styles how high they
 * reach, so that there is as much room below the last line.
 */
function makeRoomForNotices(toaster: HTMLElement | null): (() => void) | undefined {
  if (!toaster) return undefined
  const measure = () => {
    // The library shows only the newest ones.
    const shown = toaster.querySelectorAll<HTMLElement>(
      '[data-x-position="left"] > [data-visible="true"][data-removed="false"]',
    )
    const height = Array.from(shown).reduce((sum, notice) => sum + notice.offsetHeight + GAP, 0)
    document.documentElement.style.setProperty('--notices', `${height && height + BOTTOM}px`)
  }
  const observer = new MutationObserver(measure)
  observer.observe(toaster, { subtree: true, childList: true, characterData: true, attributes: true })
  return () => observer.disconnect()
}

function ToastIcon({ color, path }: { color: string; path: string }) {
  return (
    <svg viewBox="0 0 18 18" aria-hidden>
      <circle cx="9" cy="9" r="9" fill={color} />
      <path
        d={path}
        fill="none"
        stroke="#fff"
        strokeWidth="1.8"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}
