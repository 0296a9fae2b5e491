/*
 * Shows the recorded metric events on demand: totals, a table of figures per name, and the events
 * themselves. The outer block holds just the switch between shown and hidden. The viewer keeps a
 * copy of the events, renews it whenever the recorder reports a change, and works out all figures
 * from that copy, so the totals, table and list always agree.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from '../../../base/chrome/toast'
import { Badge } from '../../../base/components/Badge'
import { Button } from '../../../base/components/Button'
import { classes } from '../../../base/components/classes'
import { clearUiMetrics, getUiMetricEvents, subscribeUiMetrics } from '../../../base/host/ui-metrics'
import { withLabel } from '../../../base/i18n/with-label'
import { copyAndTell } from './copy-and-tell'
import { DeveloperBlock } from './DeveloperBlock'
import { figuresByName, figuresOf } from './telemetry-figures'
import './telemetry.css'

/** Shows what the page has recorded about its own requests. */
export function TelemetryBlock() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  // The viewer is mounted only while this is true. Hidden, it neither listens to the recorder nor
  // computes figures, and showing it again starts with the events of that moment.
  const [shown, setShown] = useState(false)
  return (
    <DeveloperBlock
      title={t('telemetryViewer')}
      text={t('telemetryViewerDesc')}
      control={
        <Button variant="secondary" small aria-expanded={shown} onClick={() => setShown(!shown)}>
          {tCommon(shown ? 'actions.hide' : 'actions.show')}
        </Button>
      }
      output={shown && <TelemetryViewer />}
    />
  )
}

function TelemetryViewer() {
  const { t } = useTranslation('settings', { keyPrefix: 'developer' })
  const { t: tCommon } = useTranslation()
  // Given as a function, so that the events are read for the first render only and not again at
  // each redraw.
  const [events, setEvents] = useState(() => getUiMetricEvents())
  // The effect returns what `subscribeUiMetrics` returns, which React calls when the viewer goes
  // away. That ends the subscription, so no state is set after that.
  useEffect(() => subscribeUiMetrics(() => setEvents(getUiMetricEvents())), [])

  // Writes one JSON object per line, in the recorder's order, whereas the list on the page runs
  // the other way round.
  const copy = () =>
    copyAndTell(
      events.map(event => JSON.stringify(event)).join('\n'),
      t('telemetryCopied'),
      tCommon('status.error'),
    )
  // Empties the recorder and the viewer's copy. Setting the copy here makes the page empty at
  // once, without depending on the recorder to report the clearing.
  const clear = () => {
    clearUiMetrics()
    setEvents([])
    toast.success(t('telemetryCleared'))
  }

  // A count of 0 replaces the table and list by a short text. The list below uses `toReversed`,
  // which returns a new array, because `events` is React state and must not be reordered in place.
  // In each entry the payload is spread after the count, so a `count` inside the payload would
  // win.
  const { count, errors, slow } = figuresOf(events)
  return (
    <>
      <div className="button-row">
        <Badge>{withLabel(t('telemetryTotal'), count)}</Badge>
        <Badge tone={errors ? 'danger' : undefined}>{withLabel(t('telemetryErrors'), errors)}</Badge>
        <Badge tone={slow ? 'warning' : undefined}>{withLabel(t('telemetrySlow'), slow)}</Badge>
        <span className="spacer" />
        <Button variant="secondary" small onClick={() => void copy()}>
          {tCommon('actions.copy')}
        </Button>
        <Button variant="secondary" small onClick={clear}>
          {tCommon('actions.clear')}
        </Button>
      </div>
      {count === 0 ? (
        <p className="muted">{t('telemetryEmpty')}</p>
      ) : (
        <>
          <div>
            <h4>{t('telemetryAggregated')}</h4>
            <table className="metrics">
              <tbody>
                {figuresByName(events).map(([name, figures]) => (
                  <tr key={name}>
                    <td title={name}>{name}</td>
                    <td>n={figures.count}</td>
                    <td>avg={figures.averageMs}ms</td>
                    <td className={classes(figures.slow ? 'slow' : 'none')}>slow={figures.slow}</td>
                    <td className={classes(figures.errors ? 'failed' : 'none')}>err={figures.errors}</td>
                  </tr>
                ))}
              </tbody>
            </table>
          </div>
          {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard scrolls it */}
          <ol className="events" tabIndex={0}>
            {events.toReversed().map(({ id, event, ts, count: number, payload }) => (
              <li key={id}>
                <b>{event}</b>
                <time>{ts}</time>
                <pre>{JSON.stringify({ count: number, ...payload }, null, 2)}</pre>
              </li>
            ))}
          </ol>
        </>
      )}
    </>
  )
}
