import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Setting } from '../../base/components/Page'
import { useUpdateStore } from '../../base/stores/update-store'
import { formatAppVersionCode } from './app-version-code'
import { UpdateButton } from './UpdateButton'

const HINT_MS = 3000

/** The application's version, with the button that updates it. */
export function VersionUpdateRow() {
  const { t } = useTranslation('settings', { keyPrefix: 'appearance' })
  const { currentVersion, status, update } = useUpdateStore()
  useEffect(() => void useUpdateStore.getState().init(), [])

  /** True after the user has pressed "check": the result of an automatic check isn't shown here. */
  const [asked, setAsked] = useState(false)
  useEffect(() => {
    if (!asked || status !== 'not-available') return
    const timer = setTimeout(() => setAsked(false), HINT_MS)
    return () => clearTimeout(timer)
  }, [asked, status])

  return (
    <Setting title={t('version')}>
      <div className="setting-line items-start">
        <p className="py-2">{formatAppVersionCode(currentVersion)}</p>
        <div className="relative">
          <UpdateButton
            labels={{ check: t('checkUpdate'), download: t('updateNow'), install: t('installNow') }}
            onCheck={() => setAsked(true)}
          />
          {/* Stands in the gap before the next setting, which doesn't move when the hint comes and goes */}
          <output className="row-meta absolute top-full right-0 mt-1 whitespace-nowrap">
            {asked && status === 'not-available' && t('alreadyLatest')}
            {asked &&
              status === 'available' &&
              `${t('latestVersion')} ${formatAppVersionCode(update?.version ?? '')}`}
          </output>
        </div>
      </div>
    </Setting>
  )
}
