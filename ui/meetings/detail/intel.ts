import { toast } from '../../base/chrome/toast'
import { askUntilAnswered } from '../../base/cloud/ask-again'
import { isNetworkFailure } from '../../base/cloud/request-failures'
import { normalizeMeetingLanguageCode } from '../languages'
import { useMeetingDataStore } from '../meeting-data-store'
import { describeMeetingError, extractBizCode, toastFailure } from '../meeting-error-texts'
import { meetingService, type IntelTab } from '../meeting-service'
import { keepPickedLanguage } from '../picked-languages'
import { resolveIntelStatus, type SummaryStatus } from '../status-streams'
import { awaitStatus, refreshMeeting, t, type DetailPage } from './detail-page'
import { languageOf, missingLanguage } from './detail-state'

/** A summary that exists or is being made already can't be ordered again, only followed. */
const ALREADY_THERE = 6001

const CACHED_AS = { summary: 'summaryMarkdown', mindmap: 'mindMapRaw' } as const
const CONTENT_OF = { summary: 'getMeetingSummaryContent', mindmap: 'getMeetingMindMapContent' } as const
const SENT_AS = { summary: 'summaryContent', mindmap: 'mindMapContent' } as const

/** Orders on their way to the cloud, by meeting and tab. Until one has arrived, the cloud tells the old status. */
const orders = new Map<string, Promise<unknown>>()

function noteOrder(id: string, tab: IntelTab, order: Promise<unknown>): void {
  const settled = order.catch(() => undefined).finally(() => orders.delete(id + tab))
  orders.set(id + tab, settled)
}

/**
 * Shows a tab's text in the given language, from the cache or from the cloud, and waits while the cloud makes it.
 * Meanwhile an older text stays, whatever its language. `isOrdered`: the text was ordered just now, so the cloud
 * needn't be asked whether it is being made.
 */
export async function loadMeetingIntel(
  page: DetailPage,
  tab: IntelTab,
  language: string,
  { isOrdered = false } = {},
): Promise<void> {
  const id = page.view().meeting?.id
  if (!id) return
  const wanted = page.nextLoad(tab)
  const code = normalizeMeetingLanguageCode(language)
  const { text: cached, language: madeIn } = cachedText(id, tab)
  if (cached && madeIn === code && !isOrdered) {
    const answer = { text: cached, status: 'COMPLETED', errorText: '', loading: false } as const
    page.changeIntel(tab, { ...answer, askedFor: language, answeredFor: language })
    return
  }

  page.changeIntel(tab, {
    askedFor: language,
    loading: true,
    errorText: '',
    ...(isOrdered ? { status: 'GENERATING' } : { status: 'UNKNOWN', text: cached }),
  })
  try {
    await orders.get(id + tab)
    const known = isOrdered ? undefined : await meetingService.getMeetingSummaryStatus(id, code, wanted)
    const record = known && !isUnderWay(known, tab) ? known : await awaitIntel(page, tab, id, code, wanted)
    wanted.throwIfAborted()
    const status = record ? resolveIntelStatus(record, tab) : 'FAILED'
    if (record && status === 'COMPLETED') {
      const fetchContent = () => meetingService[CONTENT_OF[tab]](id, code, wanted)
      const text = record[SENT_AS[tab]] || (await askUntilAnswered(fetchContent, wanted))[SENT_AS[tab]] || ''
      page.changeIntel(tab, { text, status, loading: false, answeredFor: language })
      keepText(id, tab, text, record.languageCode || code)
      // A summary may give the meeting its title.
      if (tab === 'summary') refreshMeeting(id, wanted).catch(() => undefined)
    } else if (status === 'NOT_STARTED') {
      page.changeIntel(tab, { text: '', status, loading: false, answeredFor: '' })
      // An order never reached the cloud, or the transcript has a new language: go back to that of the cached text.
      if (cached) pickIntelLanguage(page, tab, madeIn)
    } else {
      const errorText = record?.errorMessage?.trim() ?? ''
      page.changeIntel(tab, { status: 'FAILED', errorText, loading: false })
    }
  } catch (error) {
    if (wanted.aborted) return
    const errorText = describeMeetingError(error, t)
    page.changeIntel(tab, { status: 'FAILED', errorText, loading: false })
  }
}

const isUnderWay = (record: SummaryStatus, tab: IntelTab): boolean =>
  ['GENERATING', 'PENDING'].includes(resolveIntelStatus(record, tab))

function awaitIntel(
  page: DetailPage,
  tab: IntelTab,
  sessionId: string,
  languageCode: string,
  wanted: AbortSignal,
): Promise<SummaryStatus | undefined> {
  page.changeIntel(tab, { status: 'GENERATING' })
  return awaitStatus<SummaryStatus, SummaryStatus>(
    options => meetingService.subscribeMeetingSummaryStatusStream({ sessionId, languageCode, ...options }),
    record => (isUnderWay(record, tab) ? undefined : record),
    wanted,
  )
}

function cachedText(id: string, tab: IntelTab): { text: string; language: string } {
  const entry = useMeetingDataStore.getState().getIntelCacheEntry(id)
  return { text: entry?.[CACHED_AS[tab]] ?? '', language: entry?.intelTextLangByTab[tab] ?? '' }
}

function keepText(id: string, tab: IntelTab, text: string, language: string): void {
  const intelTextLangByTab = { [tab]: normalizeMeetingLanguageCode(language) }
  useMeetingDataStore.getState().setIntelCacheEntry(id, { [CACHED_AS[tab]]: text, intelTextLangByTab })
}

/** The buttons "Generate" and "Retry" of a tab. */
export async function generateMeetingIntel(page: DetailPage, tab: IntelTab): Promise<void> {
  const view = page.view()
  const { meeting, state } = view
  if (meeting?.transcriptStatus !== 'COMPLETED' || state.intel[tab].starting) return
  const missing = missingLanguage(view, tab)
  if (missing) {
    toast.warning(t(missing))
    return
  }
  const language = languageOf(view, tab)
  const wanted = page.shown()
  page.changeIntel(tab, { starting: true })
  try {
    const code = normalizeMeetingLanguageCode(language)
    const generate = () => meetingService.generateMeetingSummary(meeting.id, code, tab)
    // Trying again is safe: the cloud answers a second order with `ALREADY_THERE`.
    const order = askUntilAnswered(generate, wanted, { tries: 3 })
    noteOrder(meeting.id, tab, order)
    await order.catch((error: unknown) => {
      if (extractBizCode(error) !== ALREADY_THERE) throw error
    })
    wanted.throwIfAborted()
    void loadMeetingIntel(page, tab, language, { isOrdered: true })
    await refreshMeeting(meeting.id, wanted)
  } catch (error) {
    if (!wanted.aborted) toastFailure('meetingSummaryGenerateTriggerFailed', error)
  }
  if (!wanted.aborted) page.changeIntel(tab, { starting: false })
}

/** Has a tab's text made anew in another language. The cloud does that once for each result. */
export async function regenerateMeetingIntel(
  page: DetailPage,
  tab: IntelTab,
  language: string,
): Promise<void> {
  const { meeting, state } = page.view()
  if (meeting?.transcriptStatus !== 'COMPLETED' || state.intel[tab].starting) return
  const before = state.picked[tab]
  const wanted = page.shown()
  page.changeIntel(tab, { starting: true })
  pickIntelLanguage(page, tab, language)
  const code = normalizeMeetingLanguageCode(language)
  const isTaken = async () => {
    const askStatus = () => meetingService.getMeetingSummaryStatus(meeting.id, code, wanted)
    return resolveIntelStatus(await askUntilAnswered(askStatus, wanted), tab) !== 'NOT_STARTED'
  }
  const order = meetingService.regenerateMeetingSummary(meeting.id, code, tab)
  noteOrder(meeting.id, tab, order)
  try {
    await order.catch(async (error: unknown) => {
      // The order may have arrived all the same: its answer was lost, or the network delivered it twice.
      const isUnclear = isNetworkFailure(error) || extractBizCode(error) === ALREADY_THERE
      if (!isUnclear || !(await isTaken())) throw error
    })
    wanted.throwIfAborted()
    await loadMeetingIntel(page, tab, language, { isOrdered: true })
    await refreshMeeting(meeting.id, wanted)
  } catch (error) {
    if (wanted.aborted) return
    pickIntelLanguage(page, tab, before)
    toastFailure('meetingSummaryGenerateTriggerFailed', error)
  }
  if (!wanted.aborted) page.changeIntel(tab, { starting: false })
}

/** Stores the choice at once, so that the tab has this language when the user comes back to the meeting. */
export function pickIntelLanguage(page: DetailPage, tab: IntelTab, code: string): void {
  const { meeting, state } = page.view()
  if (meeting) keepPickedLanguage(meeting.id, tab, code)
  page.change({ picked: { ...state.picked, [tab]: code } })
}
