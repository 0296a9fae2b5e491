/*
 * Draws one bar for each group, from its props alone. Widths work on two levels: the filled length
 * compares a group's total with the largest one, and the parts inside divide that length by the
 * group's own total.
 */
import { useTranslation } from 'react-i18next'
import { userLocale } from '../../base/i18n/user-locale'
import { withLabel } from '../../base/i18n/with-label'
import type { UsageGroup } from './usage-groups'

/**
 * Legend and bars both follow this order. `part` builds the class name and the translation key,
 * and `field` must name a count in `UsageGroup`.
 */
const PARTS = [
  { part: 'input', field: 'inputTokens' },
  { part: 'output', field: 'outputTokens' },
  { part: 'cache', field: 'cacheTokens' },
] as const

/** A shorter bar couldn't be seen. */
const MIN_PERCENT = 6

export function TokenUsageChart({ groups }: { groups: readonly UsageGroup[] }) {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  // The 1 keeps the divisor above zero when there are no groups or all totals are 0. With totals
  // of 2000 and 50 the bars are 100% and 6% long, as 2.5% is raised to the minimum.
  const largest = Math.max(...groups.map(({ totalTokens }) => totalTokens), 1)
  return (
    <>
      <ul className="usage-legend">
        {PARTS.map(({ part }) => (
          <li key={part}>
            <i className={`usage-${part}`} />
            {t(`${part}Short`)}
          </li>
        ))}
      </ul>
      <ul className="usage-groups">
        {groups.map((group, index) => (
          // The same day of two years has the same label.
          <li key={`${index} ${group.label}`}>
            <b>{group.label ?? t('unknownModel')}</b>
            <span>{withLabel(t('totalTokens'), group.totalTokens.toLocaleString(userLocale()))}</span>
            <div className="usage-bar">
              {group.totalTokens > 0 && (
                <div style={{ width: `${Math.max((group.totalTokens / largest) * 100, MIN_PERCENT)}%` }}>
                  {PARTS.map(
                    ({ part, field }) =>
                      group[field] > 0 && (
                        <i
                          key={part}
                          className={`usage-${part}`}
                          style={{ width: `${(group[field] / group.totalTokens) * 100}%` }}
                        />
                      ),
                  )}
                </div>
              )}
            </div>
          </li>
        ))}
      </ul>
    </>
  )
}
