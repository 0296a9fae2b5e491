/*
 * Shows one model call as a list item: its model, total, origin, time, counts and cost.
 * `usageStatus` steers the figures: only an available usage shows its counts, while the other two
 * show a sign for the total and a short explanation. The time format is shared with the content
 * dialog.
 */
import type { TokenUsageEntry } from '#contract/token-usage'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { classes } from '../../base/components/classes'
import { userLocale, wordLocale } from '../../base/i18n/user-locale'
import { useSettingsStore } from '../../base/stores/settings-store'
import { isSyntheticName } from './usage-groups'

/** The time as people of the user's country write it. A text that is no time stays as it is. */
export function formatUsageTime(timestamp: string): string {
  const time = new Date(timestamp)
  // An invalid date doesn't throw but has NaN as its time, and would be written out as "Invalid
  // Date".
  if (Number.isNaN(time.getTime())) return timestamp
  return time.toLocaleString(wordLocale(), {
    month: 'short',
    day: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
  })
}

/** Always with four decimals: a call costs fractions of a cent. */
const formatCost = (usd: number): string =>
  usd.toLocaleString(userLocale(), { minimumFractionDigits: 4, maximumFractionDigits: 4 })

/** One call of a model. Only in developer mode can the user read what the model wrote. */
export function TokenUsageRecord({ entry, onOpen }: { entry: TokenUsageEntry; onOpen: () => void }) {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  const { model, provider, agentId, sessionId, usageStatus, hasContent, costUsd } = entry
  const devModeUnlocked = useSettingsStore(state => state.devModeUnlocked)
  // Undefined means that the counts can be shown. Each status needs an entry here and in `total`.
  const trouble = { available: undefined, missing: 'noUsage', error: 'usageParseError' }[usageStatus]
  const total = { available: entry.totalTokens.toLocaleString(userLocale()), missing: '—', error: '✕' }[
    usageStatus
  ]
  // Drops names that are lacking, empty or synthetic; the session id is added below in any case.
  const origin = [provider, agentId].filter(name => name && !isSyntheticName(name))
  // The keys are also translation keys, and the `cache` prefix matters: a cache count of 0 is
  // hidden, while input and output are shown even at 0. With 120, 0, 0 and 30, cache reading alone
  // is left out.
  const counts = {
    input: entry.inputTokens,
    output: entry.outputTokens,
    cacheRead: entry.cacheReadTokens,
    cacheWrite: entry.cacheWriteTokens,
  }
  const isError = usageStatus === 'error' && 'text-danger-text'
  return (
    <li className="usage-record" data-testid="token-usage-entry">
      <b>{model ?? t('unknownModel')}</b>
      <b className={classes(isError)}>{total}</b>
      <p className="entry-line truncate">{[...origin, sessionId].join(' • ')}</p>
      <time dateTime={entry.timestamp}>{formatUsageTime(entry.timestamp)}</time>
      <p className="usage-counts">
        {trouble ? (
          <span className={classes(isError)}>{t(trouble)}</span>
        ) : (
          Object.entries(counts).map(
            ([name, value]) =>
              (value > 0 || !name.startsWith('cache')) && (
                <span key={name}>{t(name, { value: value.toLocaleString(userLocale()) })}</span>
              ),
          )
        )}
        {costUsd !== undefined && <span>{t('cost', { amount: formatCost(costUsd) })}</span>}
        {hasContent && devModeUnlocked && (
          <Button small variant="quiet" onClick={onOpen}>
            {t('viewContent')}
          </Button>
        )}
      </p>
    </li>
  )
}
