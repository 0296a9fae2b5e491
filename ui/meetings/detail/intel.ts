import { toast } from 'sonner'
import { resolveIntelStatus, type IntelStatus, type SummaryStatus } from '../../shell/cloud/status-streams'
import { normalizeMeetingLanguageCode } from '../languages'
import { useMeetingDataStore } from '../meeting-data-store'
import { describeMeetingError, extractBizCode, toastFailure } from '../meeting-error-texts'
import { meetingService, type IntelTab } from '../meeting-service'
import { keepPickedLanguage } from '../picked-languages'
import { awaitStatus, reloadShownMeeting, t, type DetailPage } from './detail-page'
import { languageOf, missingLanguage } from './detail-state'

/** A summary that exists or is being made already can't be ordered again, only followed. */
const ALREADY_THERE = 6001

const CACHED_AS = { summary: 'summaryMarkdown', mindmap: 'mindMapRaw' } as const
const SENT_AS = { summary: 'summaryContent', mindmap: 'mindMapContent' } as const

/**
 * Brings a tab's text in the given language, from the cache or from the cloud, and waits for one that is being made.
 * With `keepText` a new one was ordered: the old one stays until it is there, also when that fails.
 */
export async function loadMeetingIntel(
  page: DetailPage,
  tab: IntelTab,
  language: string,
  { keepText = false } = {},
  service = meetingService,
): Promise<void> {
  const id = page.view().meeting?.id
  if (!id) return
  const wanted = page.nextLoad(tab)
  const code = normalizeMeetingLanguageCode(language)
  const cached = keepText ? undefined : cachedText(id, tab, code)
  if (cached) {
    const answer = { text: cached, status: 'COMPLETED', errorText: '', loading: false } as const
    page.changeIntel(tab, { ...answer, askedFor: language, answeredFor: language })
    return
  }

  page.changeIntel(tab, {
    askedFor: language,
    loading: true,
    errorText: '',
    ...(keepText ? { status: 'GENERATING' } : { status: 'UNKNOWN', text: '' }),
  })
  try {
    const record =
      (keepText ? undefined : finished(await service.getMeetingSummaryStatus(id, code, wanted), tab)) ??
      (await awaitIntel(page, tab, id, code, wanted, service))
    const status = record ? (resolveIntelStatus(record, tab) as Finished) : 'FAILED'
    const isMade = status === 'COMPLETED'
    const text = isMade ? record?.[SENT_AS[tab]] || (await fetchText(id, tab, code, wanted, service)) : ''
    wanted.throwIfAborted()
    const errorText = record?.errorMessage?.trim() ?? ''
    page.changeIntel(tab, {
      status,
      errorText,
      loading: false,
      ...(isMade && { text, answeredFor: language }),
    })
    if (!isMade) return
    const madeIn = normalizeMeetingLanguageCode(record?.languageCode || code)
    useMeetingDataStore
      .getState()
      .setIntelCacheEntry(id, { [CACHED_AS[tab]]: text, intelTextLangByTab: { [tab]: madeIn } })
    // A summary may give the meeting its title.
    if (tab === 'summary') reloadShownMeeting(wanted, { silent: true }).catch(() => undefined)
  } catch (error) {
    if (wanted.aborted) return
    const errorText = describeMeetingError(error, t)
    page.changeIntel(tab, { status: 'FAILED', errorText, loading: false })
  }
}

type Finished = Exclude<IntelStatus, 'PENDING' | 'GENERATING'>

/** The record, unless the cloud is still at work. */
function finished(reply: Partial<SummaryStatus> | null, tab: IntelTab): Partial<SummaryStatus> | undefined {
  const record = reply ?? {}
  const status = resolveIntelStatus(record, tab)
  return status === 'GENERATING' || status === 'PENDING' ? undefined : record
}

function awaitIntel(
  page: DetailPage,
  tab: IntelTab,
  sessionId: string,
  languageCode: string,
  wanted: AbortSignal,
  service: typeof meetingService,
): Promise<Partial<SummaryStatus> | undefined> {
  wanted.throwIfAborted()
  page.changeIntel(tab, { status: 'GENERATING' })
  return awaitStatus<SummaryStatus, Partial<SummaryStatus>>(
    options => service.subscribeMeetingSummaryStatusStream({ sessionId, languageCode, ...options }),
    record => finished(record, tab),
    wanted,
  )
}

/** Only a text in the language that is asked for: after a change of language the old one is still there. */
function cachedText(id: string, tab: IntelTab, code: string): string | undefined {
  const entry = useMeetingDataStore.getState().getIntelCacheEntry(id)
  return entry?.intelTextLangByTab[tab] === code ? entry[CACHED_AS[tab]] : undefined
}

async function fetchText(
  id: string,
  tab: IntelTab,
  code: string,
  wanted: AbortSignal,
  service: typeof meetingService,
): Promise<string> {
  const load = tab === 'summary' ? service.getMeetingSummaryContent : service.getMeetingMindMapContent
  return (await load(id, code, wanted))?.[SENT_AS[tab]] ?? ''
}

/** The buttons "Generate" and "Retry" of a tab. */
export async function generateMeetingIntel(
  page: DetailPage,
  tab: IntelTab,
  service = meetingService,
): Promise<void> {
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
    await service
      .generateMeetingSummary(meeting.id, normalizeMeetingLanguageCode(language), tab)
      .catch((error: unknown) => {
        if (extractBizCode(error) !== ALREADY_THERE) throw error
      })
    wanted.throwIfAborted()
    void loadMeetingIntel(page, tab, language, { keepText: state.intel[tab].text !== '' }, service)
    await reloadShownMeeting(wanted)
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
  service = meetingService,
): Promise<void> {
  const { meeting, state } = page.view()
  if (meeting?.transcriptStatus !== 'COMPLETED' || state.intel[tab].starting) return
  const before = state.picked[tab]
  const wanted = page.shown()
  page.changeIntel(tab, { starting: true })
  pickIntelLanguage(page, tab, language)
  try {
    await service.regenerateMeetingSummary(meeting.id, normalizeMeetingLanguageCode(language), tab)
    wanted.throwIfAborted()
  } catch (error) {
    if (wanted.aborted) return
    pickIntelLanguage(page, tab, before)
    toastFailure('meetingSummaryGenerateTriggerFailed', error)
    page.changeIntel(tab, { starting: false })
    return
  }
  await loadMeetingIntel(page, tab, language, { keepText: true }, service)
  await reloadShownMeeting(wanted).catch(() => undefined)
  if (!wanted.aborted) page.changeIntel(tab, { starting: false })
}

/** Remembered at once: whoever leaves the meeting finds the tab in this language again. */
export function pickIntelLanguage(page: DetailPage, tab: IntelTab, code: string): void {
  const { meeting, state } = page.view()
  if (meeting) keepPickedLanguage(meeting.id, tab, code)
  page.change({ picked: { ...state.picked, [tab]: code } })
}
