/*
 * Shows the history of model calls as a chart and a paged list. Entries come from `useTokenUsage`,
 * are narrowed to the chosen window, and then go two ways: grouped into the chart, and ungrouped
 * into the records. The state is layered to match: `UsageViews` holds the grouping and the window,
 * while `UsageRecords` holds the page and the opened entry and is mounted anew for another view. A
 * record's button opens the dialog for that entry.
 */
import type { TokenUsageEntry } from '#contract/token-usage'
import { Inbox } from 'lucide-react'
import { useMemo, useState, type MouseEvent } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { Button } from '../../base/components/Button'
import { EmptyState } from '../../base/components/Card'
import { LoadFailed } from '../../base/components/LoadFailed'
import { SectionHead } from '../../base/components/Page'
import { FilterTabs } from '../../base/components/Tabs'
import { WaitingLine } from '../../base/components/Waiting'
import { useGatewayNote } from '../use-gateway'
import { TokenUsageChart } from './TokenUsageChart'
import { TokenUsageRecord } from './TokenUsageRecord'
import { UsageContentDialog } from './UsageContentDialog'
import { filterUsageWindow, groupTokenUsage, type UsageGrouping, type UsageWindow } from './usage-groups'
import { useTokenUsage } from './use-token-usage'

/**
 * With 12 entries there are 3 pages, and the last one shows 2.
 */
const USAGE_PAGE_SIZE = 5

/** What the agents' calls of models have cost. */
export function TokenUsage() {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  const { entries, loading, failed, retry } = useTokenUsage()
  const gatewayNote = useGatewayNote()
  // The order decides which state wins. Entries already there stay visible whatever else is
  // reported, and the gateway's note goes before a failure or the waiting line. The empty text is
  // left for a load that has ended without failing.
  const content = () => {
    if (entries.length > 0) return <UsageViews entries={entries} />
    if (gatewayNote) return <EmptyState icon={Inbox} text={gatewayNote} />
    if (failed) return <LoadFailed onRetry={retry} />
    if (loading) return <WaitingLine>{t('loading')}</WaitingLine>
    return <EmptyState icon={Inbox} text={t('empty')} />
  }
  return (
    <section className="usage">
      <SectionHead title={t('title')} />
      {content()}
    </section>
  )
}

/**
 * Gets at least one entry, but the chosen window can still leave none, which has a text of its
 * own.
 */
function UsageViews({ entries }: { entries: readonly TokenUsageEntry[] }) {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  const [grouping, setGrouping] = useState<UsageGrouping>('model')
  const [usageWindow, setUsageWindow] = useState<UsageWindow>('7d')
  // Kept between renders, so that changing the grouping regroups the same list without filtering
  // it again.
  const shown = useMemo(() => filterUsageWindow(entries, usageWindow), [entries, usageWindow])
  const groups = useMemo(() => groupTokenUsage(shown, grouping), [shown, grouping])
  return (
    <>
      <div className="usage-views">
        <FilterTabs
          label={t('title')}
          value={grouping}
          options={[
            { value: 'model', label: t('groupByModel') },
            { value: 'day', label: t('groupByTime') },
          ]}
          onChange={setGrouping}
        />
        <span className="spacer">{t('showingLast', { count: shown.length })}</span>
        <FilterTabs
          label={t('title')}
          value={usageWindow}
          options={[
            { value: '7d', label: t('last7Days') },
            { value: '30d', label: t('last30Days') },
            { value: 'all', label: t('allTime') },
          ]}
          onChange={setUsageWindow}
        />
      </div>
      {shown.length === 0 ? (
        <EmptyState icon={Inbox} text={t('emptyForWindow')} />
      ) : (
        <>
          <TokenUsageChart groups={groups} />
          {/* Another view begins with its first page. */}
          <UsageRecords key={`${grouping} ${usageWindow}`} entries={shown} />
        </>
      )}
    </>
  )
}

/**
 * Needs at least one entry: with none, `pages` and `page` would be 0 and `first` would be -5.
 * `UsageViews` shows an empty state in that case.
 */
function UsageRecords({ entries }: { entries: readonly TokenUsageEntry[] }) {
  const { t } = useTranslation('dashboard', { keyPrefix: 'recentTokenHistory' })
  const [chosenPage, setPage] = useState(1)
  // Holds the entry itself and not its place in the list, so the dialog keeps to the same call
  // when the page or the list changes.
  const [opened, setOpened] = useState<TokenUsageEntry>()
  const pages = Math.ceil(entries.length / USAGE_PAGE_SIZE)
  // The list can shrink under a chosen page. If page 4 was chosen and 12 entries remain, `pages`
  // is 3 and page 3 is shown, with `first` at 10.
  const page = Math.min(chosenPage, pages)
  const first = (page - 1) * USAGE_PAGE_SIZE
  /** On the first and the last page the pressed button is disabled, and the other one takes the focus. */
  const turnTo = (next: number, { currentTarget: pressed }: MouseEvent<HTMLElement>) => {
    // The new page must be in the DOM before the next line asks whether the pressed button is
    // disabled. An ordinary update would be rendered only after this handler.
    flushSync(() => setPage(next))
    // Going from page 2 to 3 of 3 disables the next button, so the previous one gets the focus. In
    // the middle both stay enabled and the focus doesn't move.
    if (pressed.matches(':disabled')) pressed.parentElement?.querySelector<HTMLElement>(':enabled')?.focus()
  }
  return (
    <>
      <ul className="usage-records">
        {entries.slice(first, first + USAGE_PAGE_SIZE).map((entry, index) => (
          <TokenUsageRecord key={first + index} entry={entry} onOpen={() => setOpened(entry)} />
        ))}
      </ul>
      <div className="usage-pager">
        <span className="spacer">{t('page', { current: page, total: pages })}</span>
        <Button small variant="quiet" disabled={page === 1} onClick={event => turnTo(page - 1, event)}>
          {t('prev')}
        </Button>
        <Button small variant="quiet" disabled={page === pages} onClick={event => turnTo(page + 1, event)}>
          {t('next')}
        </Button>
      </div>
      {opened && <UsageContentDialog entry={opened} onClose={() => setOpened(undefined)} />}
    </>
  )
}
