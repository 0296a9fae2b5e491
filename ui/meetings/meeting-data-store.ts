import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { apiRequest } from '../base/host/api-request'
import { toastHttpApiError } from '../base/cloud/http-api-error'
import { addSessionSteps } from '../base/cloud/session-steps'
import { MEETING_CACHE_KEY } from '../base/page-storage'
import { renewableSignal } from '../base/renewable-signal'
import type { CloudJsonOptions } from '../base/cloud/cloud-json'
import { hasLiveMeeting, selectLiveSessionId, useLiveMeetingStore } from './live-meeting-store'
import {
  meetingCacheStorage,
  mergeIntel,
  NOTHING_CACHED,
  whatIsCached,
  type CachedMeetings,
  type MeetingIntelCacheEntry,
  type RecordingPlaybackEntry,
} from './meeting-cache'
import {
  hasMeetingTranscriptData,
  isTranscriptStatusInFlight,
  keepCachedTranscript,
  keepOwnKnowledge,
  mergeMeetingDetail,
  normalizeSessionStatus,
  toMeetingListItem,
  type MeetingListItem,
  type MeetingTranscriptLine,
} from './meeting-records'
import { extractBizCode } from './meeting-error-texts'
import { forgetRecording, leftRecordings } from './left-recordings'
import { meetingService } from './meeting-service'
import { forgetPickedLanguages } from './picked-languages'
import type { ProcessStatus } from './session-records'

const PAGE_SIZE = 5
const SESSION_NOT_FOUND = 3001
const MAX_PAGES_AT_ONCE = 10
const LIST_FRESH_MS = 30_000

/** State that ends with the user's session. */
const nothingLoaded = {
  /** A list that was loaded once stays "there" when a silent refresh fails. */
  meetingListState: 'loading' as 'loading' | 'failed' | 'there',
  meetingListLastFetchedAt: null as number | null,
  /** The cached data is known to belong to the signed-in user; nothing is shown before. */
  meetingDataScopeReady: false,
  /** The selected meeting's detail, while it is on its way or when it couldn't be loaded. */
  missingDetail: null as { id: string; failed: boolean } | null,
}
type State = CachedMeetings & typeof nothingLoaded
const initial: State = { ...NOTHING_CACHED, ...nothingLoaded }

interface Load {
  signal: AbortSignal
  httpShowError: boolean
}

interface Quiet {
  /** Refreshes in the background: no spinner, no error toast. */
  silent?: boolean
}

interface Actions {
  fetchMeetingPage: (
    page: number,
    append?: boolean,
    keepSelection?: boolean,
    options?: Quiet & { force?: boolean },
  ) => Promise<void>
  /** Loads the cloud's record of a listed meeting, selected or not. */
  refreshMeeting: (id: string, options?: CloudJsonOptions) => Promise<void>
  /** Selects the meeting at once and loads its record. Never rejects. */
  loadMeetingDetail: (meeting: MeetingListItem, options?: Quiet) => Promise<void>
  deleteMeeting: (id: string) => Promise<void>
  renameMeeting: (id: string, name: string) => Promise<void>
  markMeetingPinnedLocally: (id: string, pinned: boolean) => void
  markMeetingEndedLocally: (id: string) => void
  keepHeardLines: (id: string, heard: MeetingTranscriptLine[]) => void
  markMeetingTranscriptFailedLocally: (id: string) => void
  markMeetingTranslationFailedLocally: (id: string) => void
  patchMeetingTranscriptStatusLocally: (id: string, status: ProcessStatus) => void
  patchMeetingTranslationStatusLocally: (id: string, status: ProcessStatus) => void
  setIntelCacheEntry: (id: string, entry: Partial<MeetingIntelCacheEntry>) => void
  getIntelCacheEntry: (id: string) => MeetingIntelCacheEntry | undefined
  setRecordingPlaybackCacheEntry: (id: string, entry: RecordingPlaybackEntry | null) => void
  getRecordingPlaybackCacheEntry: (id: string) => RecordingPlaybackEntry | undefined
  /** Binds the cache to the user. True: it belonged to somebody else and is empty now. */
  ensureCacheUserScope: (userId: string) => boolean
  /** The first load after a sign-in or a start. */
  bootstrapMeetingDataAfterAuth: (options?: { force?: boolean }) => Promise<void>
  ensureDefaultActiveMeeting: () => void
  restoreSelectedMeetingFromCache: () => void
  reset: () => void
  invalidateMeetingDataScope: () => void
  /** The cache stays for the same user's next sign-in. */
  clearRuntimeOnLogout: () => void
}

export const useMeetingDataStore = create<State & Actions>()(
  persist(
    (set, get) => {
      /** Renewed by each reset and sign-out: a request under way may be for another user's meetings. */
      const scope = renewableSignal()
      /** Renewed by each selection, which ends the request for the record of the meeting selected before. */
      const selection = renewableSignal()
      /** The signal of the request that is loading the list, if there is one. */
      let listLoad: AbortSignal | undefined

      const select = (activeMeeting: MeetingListItem | null) => ({
        activeMeeting,
        lastSelectedMeetingId: activeMeeting?.id ?? null,
      })

      function changeMeeting(id: string, change: (meeting: MeetingListItem) => MeetingListItem): void {
        const wanted = id.trim()
        if (!wanted) return
        const changed = (meeting: MeetingListItem) => (meeting.id === wanted ? change(meeting) : meeting)
        set(({ meetings, activeMeeting }) => ({
          meetings: meetings.map(changed),
          activeMeeting: activeMeeting && changed(activeMeeting),
        }))
      }
      function patchMeeting(id: string, patch: Partial<MeetingListItem>): void {
        const known = findCached(id.trim())
        const fields = Object.keys(patch) as (keyof MeetingListItem)[]
        // A job reports the same status again and again; only a change is stored.
        if (known && fields.some(field => known[field] !== patch[field]))
          changeMeeting(id, meeting => ({ ...meeting, ...patch }))
      }

      /** The stored record of a meeting. The selected meeting's `activeMeeting` is newer than its entry. */
      function findCached(id: string): MeetingListItem | undefined {
        const { activeMeeting, meetings } = get()
        return activeMeeting?.id === id ? activeMeeting : findMeeting(meetings, id)
      }

      function appendPage(page: MeetingListItem[]): MeetingListItem[] {
        const fresh = new Map(page.map(meeting => [meeting.id, meeting]))
        // A new meeting shifts the cloud's pages: the next page then begins with entries that are listed already.
        const present = get().meetings.map(meeting => {
          const again = fresh.get(meeting.id)
          fresh.delete(meeting.id)
          return again ? keepCachedTranscript(keepOwnKnowledge(again, meeting), meeting) : meeting
        })
        return [...present, ...fresh.values()]
      }

      function chooseSelection(meetings: MeetingListItem[], keepSelection: boolean): MeetingListItem | null {
        const first = meetings[0] ?? null
        if (!keepSelection) return first
        const { activeMeeting, lastSelectedMeetingId } = get()
        const id = activeMeeting?.id || lastSelectedMeetingId
        const listed = id ? findMeeting(meetings, id) : undefined
        if (listed) return keepCachedTranscript(listed, findCached(listed.id))
        return isKeptUnlisted(activeMeeting) ? activeMeeting : first
      }

      /** Loads the list from its first page. Answers the selected meeting, whose record is still to be loaded. */
      async function loadFromStart(keepSelection: boolean, load: Load): Promise<MeetingListItem | null> {
        const silent = !load.httpShowError
        // As many meetings as are listed now and a new one, so that the list doesn't get shorter while it is read.
        const pages = Math.ceil((get().meetings.length + 1) / PAGE_SIZE)
        const { fresh, ...position } = await queryPages(0, Math.min(pages, MAX_PAGES_AT_ONCE), load)
        const meetings = fresh.map(item => {
          const known = findCached(item.id)
          const entry = keepOwnKnowledge(item, known)
          return silent ? keepCachedTranscript(entry, known) : entry
        })
        const selected = chooseSelection(meetings, keepSelection)
        set({
          meetings,
          ...position,
          ...select(selected),
          meetingListLastFetchedAt: performance.now(),
        })
        return selected
      }

      async function loadNextPage(page: number, load: Load): Promise<null> {
        const { fresh, ...position } = await queryPages(page, 1, load)
        set({ meetings: appendPage(fresh), ...position })
        return null
      }

      return {
        ...initial,

        async fetchMeetingPage(
          page,
          append = false,
          keepSelection = false,
          { force = false, silent = false } = {},
        ) {
          const signal = scope.current()
          const isFirstPage = page === 0 && !append
          if (listLoad === signal || (isFirstPage && !force && isLiveBusy())) return
          if (isFirstPage) {
            get().restoreSelectedMeetingFromCache()
            const { meetingListLastFetchedAt, meetingListState, missingDetail, meetings, activeMeeting } =
              get()
            const isFresh = performance.now() - (meetingListLastFetchedAt ?? -Infinity) < LIST_FRESH_MS
            const isWhole = meetingListState === 'there' && !missingDetail?.failed
            if (silent && isFresh && isWhole && (meetings.length > 0 || activeMeeting)) return
          }

          const load = { signal, httpShowError: !silent }
          /** A silent refresh shows neither a spinner nor a failure. */
          const tell = (state: State['meetingListState']) =>
            set({ meetingListState: silent ? 'there' : state })
          let selected: MeetingListItem | null = null
          listLoad = signal
          tell('loading')
          try {
            selected = await (append ? loadNextPage(page, load) : loadFromStart(keepSelection, load))
            tell('there')
          } catch (error) {
            if (signal.aborted) return
            tell('failed')
            toastHttpApiError(error, load)
          } finally {
            if (!signal.aborted) listLoad = undefined
          }
          if (selected)
            await get().loadMeetingDetail(selected, { silent: silent && hasMeetingTranscriptData(selected) })
        },

        async refreshMeeting(id, { signal, ...options } = {}) {
          const signals = [scope.current(), ...(signal ? [signal] : [])]
          const detail = await meetingService.queryMeetingDetail(id, {
            ...options,
            signal: AbortSignal.any(signals),
          })
          changeMeeting(id, current => mergeMeetingDetail(current, detail))
          if (get().missingDetail?.id === id) set({ missingDetail: null })
        },

        async loadMeetingDetail(meeting, { silent = false } = {}) {
          const id = meeting.id.trim()
          if (!id) return
          const signal = selection.renew()
          // Of a meeting that is being transcribed there is nothing to load yet.
          const isKnown = hasMeetingTranscriptData(meeting) || meeting.sessionStatus === 'processing'
          set({ ...select({ ...meeting, id }), missingDetail: isKnown ? null : { id, failed: false } })
          const load = get().refreshMeeting(id, { httpShowError: !silent, signal })
          if (silent && isKnown) {
            load.catch(() => undefined) // the known record stays
            return
          }
          try {
            await load
          } catch (error) {
            if (signal.aborted) return
            if (get().missingDetail?.id === id) set({ missingDetail: { id, failed: true } })
            toastHttpApiError(error, { httpShowError: !silent })
            if (findMeeting(get().meetings, id)) return
            if (get().activeMeeting?.id === id) set({ activeMeeting: null })
            get().restoreSelectedMeetingFromCache()
          }
        },

        async deleteMeeting(id) {
          const deleted = id.trim()
          if (!deleted) return
          await meetingService.deleteMeetingSession(deleted).catch((error: unknown) => {
            // An earlier attempt has deleted the meeting, and only its answer was lost.
            if (extractBizCode(error) !== SESSION_NOT_FOUND) throw error
          })
          const { meetings, activeMeeting, lastSelectedMeetingId } = get()
          const { [deleted]: _texts, ...intelCacheBySessionId } = get().intelCacheBySessionId
          const { [deleted]: _sound, ...recordingPlaybackBySessionId } = get().recordingPlaybackBySessionId
          const rest = meetings.filter(meeting => meeting.id !== deleted)
          const wasSelected = activeMeeting?.id === deleted || lastSelectedMeetingId === deleted
          set({
            meetings: rest,
            intelCacheBySessionId,
            recordingPlaybackBySessionId,
            ...(wasSelected && select(rest[0] ?? null)),
          })
          forgetPickedLanguages(deleted)
          if (wasSelected && rest[0])
            void get().loadMeetingDetail(rest[0], { silent: hasMeetingTranscriptData(rest[0]) })
        },

        async renameMeeting(id, name) {
          const title = name.trim()
          if (!id.trim() || !title) return
          const { sessionName, status } = await meetingService.updateSessionMetadata(id, title)
          patchMeeting(id, {
            title: sessionName?.trim() || title,
            sessionStatus: normalizeSessionStatus(status),
          })
        },

        markMeetingPinnedLocally: (id, pinned) => patchMeeting(id, { pinned }),
        markMeetingEndedLocally: id => patchMeeting(id, { sessionStatus: 'processing' }),
        keepHeardLines: (id, heard) => patchMeeting(id, { heard }),
        markMeetingTranscriptFailedLocally: id =>
          changeMeeting(id, meeting => ({
            ...meeting,
            transcriptStatus: 'FAILED',
            sessionStatus: meeting.sessionStatus === 'processing' ? 'completed' : meeting.sessionStatus,
          })),
        markMeetingTranslationFailedLocally: id => patchMeeting(id, { translationStatus: 'FAILED' }),
        patchMeetingTranslationStatusLocally: (id, translationStatus) =>
          patchMeeting(id, { translationStatus }),
        patchMeetingTranscriptStatusLocally(id, transcriptStatus) {
          const ended = transcriptStatus === 'COMPLETED' || transcriptStatus === 'FAILED'
          patchMeeting(id, {
            transcriptStatus,
            ...(isTranscriptStatusInFlight(transcriptStatus) && { sessionStatus: 'processing' }),
            ...(ended && { sessionStatus: 'completed' }),
          })
        },

        setIntelCacheEntry(id, entry) {
          const key = id.trim()
          if (!key) return
          set(({ intelCacheBySessionId: { [key]: cached, ...others } }) => ({
            // The newest entry stands last: when the storage is full, the first entries are dropped.
            intelCacheBySessionId: { ...others, [key]: mergeIntel(cached, entry) },
          }))
        },
        getIntelCacheEntry: id => get().intelCacheBySessionId[id.trim()],

        setRecordingPlaybackCacheEntry(id, entry) {
          const key = id.trim()
          if (!key) return
          set(({ recordingPlaybackBySessionId: { [key]: _old, ...others } }) => ({
            recordingPlaybackBySessionId: entry ? { ...others, [key]: entry } : others,
          }))
        },
        getRecordingPlaybackCacheEntry: id => get().recordingPlaybackBySessionId[id.trim()],

        ensureCacheUserScope(userId) {
          const user = userId.trim()
          if (!user) return false
          const { cacheUserId, persistAppVersion } = get()
          const wasSomebodyElse = cacheUserId !== null && cacheUserId !== user
          if (wasSomebodyElse) {
            get().reset()
            set({ persistAppVersion })
          }
          for (const id of leftRecordings()) patchMeeting(id, { sessionStatus: 'processing' })
          set({ cacheUserId: user, meetingDataScopeReady: true })
          return wasSomebodyElse
        },

        async bootstrapMeetingDataAfterAuth({ force = false } = {}) {
          if (!force && isLiveBusy()) return
          get().restoreSelectedMeetingFromCache()
          const { meetings, activeMeeting, lastSelectedMeetingId } = get()
          const isListed = (id?: string | null) => Boolean(id && findMeeting(meetings, id))
          const keepSelection =
            !force &&
            (isListed(activeMeeting?.id) || isKeptUnlisted(activeMeeting) || isListed(lastSelectedMeetingId))
          const silent = !force && (meetings.length > 0 || activeMeeting !== null)
          await get().fetchMeetingPage(0, false, keepSelection, { silent })
        },

        ensureDefaultActiveMeeting: () => get().restoreSelectedMeetingFromCache(),
        restoreSelectedMeetingFromCache() {
          const { meetings, activeMeeting, lastSelectedMeetingId } = get()
          if (activeMeeting && findMeeting(meetings, activeMeeting.id)) {
            if (lastSelectedMeetingId !== activeMeeting.id) set({ lastSelectedMeetingId: activeMeeting.id })
            return
          }
          if (isKeptUnlisted(activeMeeting)) return
          const last = lastSelectedMeetingId ? findMeeting(meetings, lastSelectedMeetingId) : undefined
          set(select(last ?? meetings[0] ?? null))
        },

        reset() {
          scope.renew()
          selection.renew()
          set(initial)
        },
        invalidateMeetingDataScope: () => set({ meetingDataScopeReady: false }),
        clearRuntimeOnLogout() {
          scope.renew()
          selection.renew()
          set(nothingLoaded)
        },
      }
    },
    {
      name: MEETING_CACHE_KEY,
      storage: meetingCacheStorage(),
      partialize: (state): CachedMeetings => whatIsCached(state),
    },
  ),
)

addSessionSteps({
  beforeSignIn: () => useMeetingDataStore.getState().invalidateMeetingDataScope(),
  signedOut: () => useMeetingDataStore.getState().clearRuntimeOnLogout(),
  accountDeleted(account) {
    const { cacheUserId, reset } = useMeetingDataStore.getState()
    const userId = account?.userId?.trim()
    if (userId && userId !== cacheUserId) return
    reset()
    useMeetingDataStore.persist.clearStorage() // the cache itself writes only after a second
  },
})

const findMeeting = (meetings: MeetingListItem[], id: string) =>
  meetings.find(meeting => meeting.id === id.trim())

/**
 * Asks for `count` pages as one large page. More than one page can therefore only be asked for from page 0. The cloud
 * may limit the size of a page: what it gave then tells where the list goes on.
 */
async function queryPages(page: number, count: number, load: Load) {
  const { content = [], hasNext } = await meetingService.queryMeetingList(
    { page, pageSize: count * PAGE_SIZE },
    load,
  )
  return {
    fresh: content
      .map(toMeetingListItem)
      .filter(item => item !== null)
      .map(endLeftRecording),
    meetingPage: count === 1 ? page : Math.floor(content.length / PAGE_SIZE) - 1,
    meetingHasNext: Boolean(hasNext),
  }
}

/** The cloud may still wait for a recorder that has crashed. */
function endLeftRecording(meeting: MeetingListItem): MeetingListItem {
  if (!leftRecordings().includes(meeting.id)) return meeting
  if (meeting.sessionStatus === 'live') return { ...meeting, sessionStatus: 'processing' }
  forgetRecording(meeting.id)
  return meeting
}

/** While a meeting is created or recorded, no reload of the list may take its place on the screen. */
function isLiveBusy(): boolean {
  const live = useLiveMeetingStore.getState()
  return live.meetingCreateLoading || hasLiveMeeting(live)
}

/** The meeting in progress stays selected before the cloud lists it. */
function isKeptUnlisted(meeting: MeetingListItem | null): boolean {
  if (!meeting?.id || meeting.sessionStatus === 'completed') return false
  const live = useLiveMeetingStore.getState()
  return live.meetingCreateLoading || selectLiveSessionId(live) === meeting.id
}

const NO_MEETINGS: MeetingListItem[] = []

export const selectScopedMeetings = ({ meetingDataScopeReady, meetings }: State): MeetingListItem[] =>
  meetingDataScopeReady ? meetings : NO_MEETINGS

/** The meeting to show: the selected one, else the last selected one, else the first of the list. */
export function selectActiveMeeting(state: State): MeetingListItem | null {
  if (!state.meetingDataScopeReady) return null
  const { activeMeeting, meetings, lastSelectedMeetingId } = state
  if (activeMeeting?.id) {
    const listed = findMeeting(meetings, activeMeeting.id)
    if (listed) return isBehindItsEntry(activeMeeting, listed) ? asProcessing(activeMeeting) : activeMeeting
    if (meetings.length === 0 || isKeptUnlisted(activeMeeting)) return activeMeeting
  }
  const last = lastSelectedMeetingId ? findMeeting(meetings, lastSelectedMeetingId) : undefined
  return last ?? meetings[0] ?? null
}

const isBehindItsEntry = (meeting: MeetingListItem, listed: MeetingListItem): boolean =>
  listed.sessionStatus === 'processing' &&
  meeting.sessionStatus !== 'processing' &&
  !['COMPLETED', 'FAILED'].includes(meeting.transcriptStatus)

/** One copy for each record: a selector that made a new copy each time would make components render without end. */
const processingCopies = new WeakMap<MeetingListItem, MeetingListItem>()
function asProcessing(meeting: MeetingListItem): MeetingListItem {
  const copy = processingCopies.get(meeting) ?? { ...meeting, sessionStatus: 'processing' }
  processingCopies.set(meeting, copy)
  return copy
}

/** Each version of the application begins with an empty cache. Its user stays the same. */
export async function resetMeetingStoreOnVersionChange(
  askVersion = () => apiRequest('app:version'),
): Promise<void> {
  const version = await askVersion().catch(() => '0.0.0')
  const { persistAppVersion, meetingDataScopeReady, cacheUserId, reset } = useMeetingDataStore.getState()
  if (version === persistAppVersion) return
  reset()
  useMeetingDataStore.setState({ persistAppVersion: version })
  if (!meetingDataScopeReady || !cacheUserId) return
  useMeetingDataStore.getState().ensureCacheUserScope(cacheUserId)
  void useMeetingDataStore.getState().bootstrapMeetingDataAfterAuth({ force: true })
}
