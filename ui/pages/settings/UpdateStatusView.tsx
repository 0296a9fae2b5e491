/*
 * Lays out the update page from the update store: the installed version with a sign, a status text
 * with the button, and details that depend on the status. The text and the sign each read the
 * status from the store themselves, so nothing is passed down to them. The detail sections check
 * both the status and the data they show, since either can be there without the other. An action
 * started by the button changes the store, and that redraws the whole view.
 */
import { CircleCheck, Download, RefreshCw } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Alert } from '../../base/components/Alert'
import { Badge } from '../../base/components/Badge'
import { classes } from '../../base/components/classes'
import { Facts } from '../../base/components/Facts'
import { Progress } from '../../base/components/Progress'
import { userLocale } from '../../base/i18n/user-locale'
import { withLabel } from '../../base/i18n/with-label'
import { readableSize } from '../../base/readable-size'
import { useUpdateStore } from '../../base/stores/update-store'
import { formatAppVersionCode } from './app-version-code'
import { UpdateButton } from './UpdateButton'
import './updates.css'

/** The state of the application's update, and the button for the next step. */
export function UpdateStatusView() {
  // The prefix makes the keys here relative to `updates`, so `t('help')` looks up `updates.help`.
  const { t } = useTranslation('settings', { keyPrefix: 'updates' })
  // Without a selector the view redraws at every change of the store, which keeps the transferred
  // bytes and the speed current during a download.
  const { status, currentVersion, update, progress, error } = useUpdateStore()
  return (
    <>
      <div className="version">
        <div>
          <p className="muted">{t('currentVersion')}</p>
          <p className="version-code">{formatAppVersionCode(currentVersion)}</p>
        </div>
        <StatusSign />
      </div>
      {status === 'available' && update && (
        <section className="update-part">
          <p className="update-part-head">
            {t('deviceOta.info')}
            <Badge tone="accent">{t('deviceOta.hasUpdate')}</Badge>
          </p>
          <Facts
            facts={[
              [withLabel(t('deviceOta.version')), formatAppVersionCode(update.version)],
              [withLabel(t('deviceOta.size')), update.size ? readableSize(update.size) : '—'],
            ]}
          />
        </section>
      )}
      <hr />
      <div className="update-state">
        <output>{useStatusText()}</output>
        <UpdateButton
          prominent
          labels={{
            check: t(status === 'error' ? 'action.retry' : 'action.check'),
            download: t('action.download'),
            install: t('action.install'),
          }}
        />
      </div>
      {status === 'downloading' && progress && (
        <section className="update-part">
          <p className="update-part-head">
            {`${readableSize(progress.transferred)} / ${readableSize(progress.total)}`}
            <span className="muted">{readableSize(progress.bytesPerSecond, '-per-second')}</span>
          </p>
          <Progress percent={progress.percent} label={t('status.downloading')} />
          <p className="muted">{t('complete', { percent: Math.round(progress.percent) })}</p>
        </section>
      )}
      {(status === 'available' || status === 'downloaded') && update && (
        <section className="update-part">
          <p className="update-part-head">
            {`${t('deviceOta.version')} ${update.version}`}
            <time className="muted">{update.releasedAt?.toLocaleDateString(userLocale())}</time>
          </p>
          {update.description && <Facts facts={[[t('whatsNew'), update.description]]} />}
        </section>
      )}
      {status === 'error' && error && (
        <section className="update-part">
          <p className="update-part-head">{t('errorDetails')}</p>
          <Alert tone="danger">{error}</Alert>
        </section>
      )}
      <p className="field-hint mt-4">{t('help')}</p>
    </>
  )
}

/**
 * It is a hook, so the view has to call it on every render. That is why its call in the markup
 * stands outside the conditional sections.
 */
function useStatusText(): string {
  // No key prefix here, because the text for `installing` lies under `appearance` and the others
  // under `updates`.
  const { t } = useTranslation('settings')
  const { status, update } = useUpdateStore()
  // There is no default case: with strict null checks, TypeScript then reports a status that has
  // been added to the store but has no text here.
  switch (status) {
    case 'available':
    case 'downloaded':
      // The status is part of the key: `downloaded` with version 1.2.3 looks up
      // `updates.status.downloaded` and fills in 1.2.3.
      return t(`updates.status.${status}`, { version: update?.version })
    case 'checking':
    case 'downloading':
      return t(`updates.status.${status}`)
    case 'installing':
      return t('appearance.installModalStatus')
    case 'not-available':
      return t('updates.status.latest')
    case 'error':
      return t('updates.status.failed')
    case 'idle':
      return t('updates.status.check')
  }
}

/**
 * Pairs of an icon and the class for its tone. `as const` keeps them as fixed pairs, so that
 * taking one apart gives a component and a string instead of a mixture of both.
 */
const SIGNS = {
  available: [Download, ''],
  downloaded: [CircleCheck, 'round-sign-success'],
  error: [RefreshCw, 'round-sign-danger'],
  idle: [RefreshCw, 'round-sign-quiet'],
} as const

/** Shows the same state as the text, as an icon. */
function StatusSign() {
  const status = useUpdateStore(state => state.status)
  // These statuses have no entry in `SIGNS`, so they must return before the lookup. They share one
  // spinner.
  if (status === 'checking' || status === 'downloading' || status === 'installing') {
    return (
      <span className="round-sign">
        <span className="spinner spinner-26" />
      </span>
    )
  }
  // `not-available` borrows the sign of `idle`; the other statuses left at this point are keys of
  // `SIGNS` themselves.
  const [Icon, tone] = SIGNS[status === 'not-available' ? 'idle' : status]
  return (
    <span className={classes('round-sign', tone)}>
      <Icon className="icon icon-24" />
    </span>
  )
}
