import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { Desk } from '../../base/components/Page'
import { Switch } from '../../base/components/Toggles'
import { useSettingsStore } from '../../base/stores/settings-store'
import { useUpdateStore } from '../../base/stores/update-store'
import { UpdateStatusView } from './UpdateStatusView'

const CHECK_AFTER_MS = 1000

export function CheckUpdates() {
  const { t } = useTranslation('settings', { keyPrefix: 'updates' })
  const { autoCheckUpdate, autoDownloadUpdate, setAutoCheckUpdate, setAutoDownloadUpdate } =
    useSettingsStore()
  const { init, checkForUpdates, downloadUpdate } = useUpdateStore.getState()

  useEffect(() => void init(), [init])
  useEffect(() => {
    if (!autoCheckUpdate) return
    const timer = setTimeout(() => void checkForUpdates(), CHECK_AFTER_MS)
    return () => clearTimeout(timer)
  }, [autoCheckUpdate, checkForUpdates])

  return (
    <Desk title={t('title')} subtitle={t('description')}>
      <UpdateStatusView />
      <hr />
      <UpdateSwitch
        title={t('autoCheck')}
        text={t('autoCheckDesc')}
        checked={autoCheckUpdate}
        onChange={setAutoCheckUpdate}
      />
      <UpdateSwitch
        title={t('autoDownload')}
        text={t('autoDownloadDesc')}
        checked={autoDownloadUpdate}
        onChange={on => {
          setAutoDownloadUpdate(on)
          // Does nothing unless an update is waiting to be downloaded.
          if (on) void downloadUpdate()
        }}
      />
    </Desk>
  )
}

function UpdateSwitch({
  title,
  text,
  checked,
  onChange,
}: {
  title: string
  text: string
  checked: boolean
  onChange: (on: boolean) => void
}) {
  return (
    <div className="setting-line not-first:mt-4">
      <div>
        <h2 className="font-semibold">{title}</h2>
        <p className="muted">{text}</p>
      </div>
      <Switch aria-label={title} checked={checked} onChange={onChange} />
    </div>
  )
}
