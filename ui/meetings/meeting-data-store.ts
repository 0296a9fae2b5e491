import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { apiRequest } from '../base/host/api-request'
import { loadLatest } from '../base/load-latest'
import { toastHttpApiError } from '../base/cloud/http-api-error'
import { addSessionSteps } from '../base/cloud/session-steps'
import { MEETING_CACHE_KEY, whenMeetingsMadeRoom } from '../base/page-storage'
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
  addRecording,
  continueList,
  findMeeting,
  removeMeeting,
  startList,
  type ListPage,
  type MeetingList,
} from './meeting-list-rules'
import {
  hasMeetingTranscriptData,
  isTranscriptStatusInFlight,
  mergeMeetingDetail,
  normalizeSessionStatus,
  toMeetingListItem,
  type MeetingListItem,
  type MeetingTranscriptLine,
} from './meeting-records'
import { noteGoneMeeting, noteListedMeetings } from './gone-meetings'
import { extractBizCode } from './meeting-error-texts'
import { forgetRecording, leftRecordings } from './left-recordings'
import { meetingService } from './meeting-service'
import { forgetPickedLanguages, keepPickedLanguage } from './picked-languages'
import type { ProcessStatus } from './session-records'

const PAGE_SIZE = 5
export const SESSION_NOT_FOUND = 3001
const MAX_PAGES_AT_ONCE = 10
const LIST_FRESH_MS = 30_000

/** State that ends with the user's session. */
const nothingLoaded = {
  /** A list that was loaded once stays "there" when a silent refresh fails. */
  meetingListState: 'loading' as 'loading' | 'failed' | 'there',
  meetingListLastFetchedAt: null as number | null,
  /** The cached data is known to belong to the signed-in user; nothing is shown before. */
  meetingDataScopeReady: false,
  /** The open meeting's detail, while it is on its way or when it couldn't be loaded. */
  missingDetail: null as { id: string; failed: boolean } | null,
}
type State = CachedMeetings & MeetingList & typeof nothingLoaded
const initial: State = { ...NOTHING_CACHED, unconfirmed: [], pagesInVain: 0, ...nothingLoaded }

interface Quiet {
  /** Refreshes in the background: no spinner, no error toast. */
  silent?: boolean
}

interface Actions {
  /** Loads the list when somebody looks at it: one that is known already quietly, and not again and again. */
  showMeetings: () => Promise<void>
  /**
   * Loads the list from its start, and then the open meeting's record. `force`: even while a meeting is recorded, and
   * in the place of a load that is under way.
   */
  reloadMeetings: (options?: Quiet & { force?: boolean }) => Promise<void>
  /** Adds the next page, or waits for what is being loaded already. False: there is no use in going on. */
  loadNextMeetings: () => Promise<boolean>
  /** Loads the cloud's record of a listed meeting, open or not. */
  refreshMeeting: (id: string, options?: CloudJsonOptions) => Promise<void>
  /**
   * Opens a listed meeting at once and loads its record. Never rejects. `chosen`: the user has asked for this meeting,
   * and is told even by a silent load that it is gone.
   */
  openMeeting: (id: string, options?: Quiet & { chosen?: boolean }) => Promise<void>
  /** Lists a meeting whose recording has just begun, and opens it. */
  addRecording: (meeting: MeetingListItem) => void
  deleteMeeting: (id: string) => Promise<void>
  renameMeeting: (id: string, name: string) => Promise<void>
  markMeetingPinnedLocally: (id: string, pinned: boolean) => void
  markMeetingEndedLocally: (id: string) => void
  keepHeardLines: (id: string, heard: MeetingTranscriptLine[]) => void
  keepLiveTarget: (id: string, liveTarget: string) => void
  /** The cloud has taken the order for a transcript in this language. */
  markTranscriptOrdered: (id: string, language: string) => void
  markTranslationOrdered: (id: string, toLan: string) => void
  markMeetingTranscriptFailedLocally: (id: string) => void
  markMeetingTranslationFailedLocally: (id: string) => void
  patchMeetingTranscriptStatusLocally: (id: string, status: ProcessStatus) => void
  patchMeetingTranslationStatusLocally: (id: string, status: ProcessStatus) => void
  setIntelCacheEntry: (id: string, entry: Partial<MeetingIntelCacheEntry>) => void
  getIntelCacheEntry: (id: string) => MeetingIntelCacheEntry | undefined
  setRecordingPlaybackCacheEntry: (id: string, entry: RecordingPlaybackEntry | null) => void
  getRecordingPlaybackCacheEntry: (id: string) => RecordingPlaybackEntry | undefined
  /** Binds the cache to the user, and empties it if it belonged to somebody else. */
  ensureCacheUserScope: (userId: string) => void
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
      /** Renewed when a meeting is opened, which ends the request for the record of the one before. */
      const selection = renewableSignal()
      /** Renewed by each load of the list, which takes the place of one under way: that may lack what was changed since. */
      const listRequest = renewableSignal()
      /** The load of the list that is under way, if there is one. */
      let listLoad: Promise<ListPage | undefined> | undefined
      const endRequests = () => {
        for (const requests of [scope, selection, listRequest]) requests.renew()
        listLoad = undefined
      }

      function changeMeeting(id: string, change: (meeting: MeetingListItem) => MeetingListItem): void {
        set(({ meetings }) => ({
          meetings: meetings.map(meeting => (meeting.id === id ? change(meeting) : meeting)),
        }))
      }
      function patchMeeting(id: string, patch: Partial<MeetingListItem>): void {
        const known = findMeeting(get().meetings, id)
        const fields = Object.keys(patch) as (keyof MeetingListItem)[]
        // A job reports the same status again and again; only a change is stored.
        if (known && fields.some(field => known[field] !== patch[field]))
          changeMeeting(id, meeting => ({ ...meeting, ...patch }))
      }

      /** What the user may change while the list is loading: the answer would undo it. */
      const ownChanges = () =>
        JSON.stringify(get().meetings.map(({ id, title, pinned }) => [id, title, pinned]))

      /** Loads so many pages from the start of the list, or the next one. Answers nothing when that fails. */
      function loadList(pages: number | 'next', silent: boolean): Promise<ListPage | undefined> {
        const signal = listRequest.renew()
        listLoad = askForList(pages, silent, signal).finally(() => {
          if (!signal.aborted) listLoad = undefined
        })
        return listLoad
      }
      async function askForList(
        pages: number | 'next',
        silent: boolean,
        signal: AbortSignal,
      ): Promise<ListPage | undefined> {
        const options = { signal, httpShowError: !silent }
        /** A silent refresh shows neither a spinner nor a failure. */
        const tell = (state: State['meetingListState']) => set({ meetingListState: silent ? 'there' : state })
        tell('loading')
        try {
          const ask = () =>
            pages === 'next' ? queryPages(get().meetingPage + 1, 1, options) : queryPages(0, pages, options)
          const answer = await loadLatest(ownChanges, ask, signal)
          set(list => (pages === 'next' ? continueList(list, answer) : startList(list, answer, liveId())))
          noteListedMeetings(answer.content)
          tell('there')
          return answer
        } catch (error) {
          if (signal.aborted) return undefined
          // Until the next load the pages may move: that one begins at the start.
          set({ meetingPage: -1 })
          tell('failed')
          toastHttpApiError(error, options)
          return undefined
        }
      }

      /** Asks for the records of listed meetings that the cloud's list lacks: they tell which meetings are gone. */
      function lookFor(isMissing: (meeting: MeetingListItem) => boolean): void {
        const { meetings, selectedId, refreshMeeting } = get()
        for (const { id } of meetings.filter(isMissing)) {
          // The open one is asked for in any case.
          if (id !== selectedId) refreshMeeting(id, { httpShowError: false }).catch(() => undefined)
        }
      }

      /** A meeting that is gone takes with it what was made from it. */
      function forgetMeeting(id: string): void {
        const { [id]: _texts, ...intelCacheBySessionId } = get().intelCacheBySessionId
        const { [id]: _sound, ...recordingPlaybackBySessionId } = get().recordingPlaybackBySessionId
        const wasOpen = get().selectedId === id
        set(list => ({ ...removeMeeting(list, id), intelCacheBySessionId, recordingPlaybackBySessionId }))
        forgetPickedLanguages(id)
        noteGoneMeeting(id)
        const next = findOpen(get())
        if (wasOpen && next) void get().openMeeting(next.id, { silent: hasMeetingTranscriptData(next) })
      }

      return {
        ...initial,

        showMeetings: () => get().reloadMeetings({ silent: get().meetings.length > 0 }),
        async reloadMeetings({ force = false, silent = false } = {}) {
          if (!force && (listLoad || isLiveBusy())) return
          const { meetings, meetingListLastFetchedAt, meetingListState, missingDetail } = get()
          const isFresh = performance.now() - (meetingListLastFetchedAt ?? -Infinity) < LIST_FRESH_MS
          if (silent && isFresh && meetingListState === 'there' && !missingDetail?.failed) return

          // As many meetings as are listed now and a new one, so that the list is whole while it is read.
          const pages = Math.ceil((meetings.length + 1) / PAGE_SIZE)
          const answer = await loadList(Math.min(pages, MAX_PAGES_AT_ONCE), silent)
          const open = findOpen(get())
          if (!answer) {
            // The open meeting's record may be there, though the list isn't.
            if (open && get().missingDetail) await get().openMeeting(open.id, { silent: true })
            return
          }
          set({ meetingListLastFetchedAt: performance.now() })
          // Words that were heard live keep their meeting listed.
          lookFor(({ id, heard }) => Boolean(heard?.length) && !findMeeting(answer.content, id))
          if (!open) return
          // A meeting that was deleted elsewhere is no failure of what the user does here.
          const mayBeGone = !findMeeting(answer.content, open.id)
          await get().openMeeting(open.id, {
            silent: mayBeGone || (silent && hasMeetingTranscriptData(open)),
          })
        },
        async loadNextMeetings() {
          const signal = scope.current()
          if (listLoad) {
            const request = listRequest.current()
            const answer = await listLoad
            if (signal.aborted) return false
            // Unless another load has taken its place, it has failed, perhaps silently, and the next page is due.
            if (answer || request.aborted) return true
          }
          if (!get().meetingHasNext) return false
          if (get().meetingPage < 0) await get().reloadMeetings({ force: true })
          else {
            const answer = await loadList('next', false)
            // After the last page. An empty one would prove nothing.
            if (answer?.content.length && !answer.meetingHasNext)
              lookFor(({ id }) => get().unconfirmed.includes(id))
          }
          return !signal.aborted && get().meetingListState !== 'failed'
        },

        async refreshMeeting(id, { signal, ...options } = {}) {
          const wanted = AbortSignal.any([scope.current(), ...(signal ? [signal] : [])])
          const before = findMeeting(get().meetings, id)
          // When the transcript is ordered in another language meanwhile, the answer may still have the one before.
          const language = () => (findMeeting(get().meetings, id) ?? before)?.language
          const ask = () => meetingService.queryMeetingDetail(id, { ...options, signal: wanted })
          try {
            const detail = await loadLatest(language, ask, wanted)
            changeMeeting(id, current => {
              const fresh = mergeMeetingDetail(current, detail)
              // A long meeting's record takes its time, in which the user may have renamed or pinned it.
              return {
                ...fresh,
                title: fresh.title === before?.title ? current.title : fresh.title,
                pinned: fresh.pinned === before?.pinned ? current.pinned : fresh.pinned,
              }
            })
            if (get().missingDetail?.id === id) set({ missingDetail: null })
          } catch (error) {
            if (extractBizCode(error) === SESSION_NOT_FOUND && id !== liveId()) forgetMeeting(id)
            throw error
          }
        },

        async openMeeting(id, { silent = false, chosen = false } = {}) {
          const meeting = findMeeting(get().meetings, id)
          if (!meeting) return
          const signal = selection.renew()
          const missingDetail = missingOf(meeting)
          set({ selectedId: id, missingDetail })
          const load = get().refreshMeeting(id, { httpShowError: !silent, signal })
          const tell = (error: unknown) => {
            const isGone = extractBizCode(error) === SESSION_NOT_FOUND
            toastHttpApiError(error, { httpShowError: !silent || (chosen && isGone) })
          }
          if (silent && !missingDetail) {
            load.catch(tell) // the known record stays
            return
          }
          try {
            await load
          } catch (error) {
            // The record may have come by another request.
            if (!signal.aborted && get().missingDetail) set({ missingDetail: { id, failed: true } })
            tell(error)
          }
        },
        addRecording(meeting) {
          selection.renew()
          set(list => addRecording(list, meeting))
        },

        async deleteMeeting(id) {
          await meetingService.deleteMeetingSession(id).catch((error: unknown) => {
            // An earlier attempt has deleted the meeting, and only its answer was lost.
            if (extractBizCode(error) !== SESSION_NOT_FOUND) throw error
          })
          forgetMeeting(id)
        },

        async renameMeeting(id, name) {
          const title = name.trim()
          if (!id.trim() || !title) return
          const { sessionName, status } = await meetingService.updateSessionMetadata(id, title)
          // The cloud may notice the end of a recording late. Only the meeting's record tells when all is done.
          const isProcessing = findMeeting(get().meetings, id)?.sessionStatus === 'processing'
          patchMeeting(id, {
            title: sessionName?.trim() || title,
            ...(!isProcessing && { sessionStatus: normalizeSessionStatus(status) }),
          })
        },

        markMeetingPinnedLocally: (id, pinned) => patchMeeting(id, { pinned }),
        markMeetingEndedLocally: id => patchMeeting(id, { sessionStatus: 'processing' }),
        keepHeardLines: (id, heard) => patchMeeting(id, { heard }),
        keepLiveTarget: (id, liveTarget) => patchMeeting(id, { liveTarget }),
        markTranscriptOrdered(id, language) {
          patchMeeting(id, { language, transcriptStatus: 'PROCESSING', sessionStatus: 'processing' })
          keepPickedLanguage(id, 'transcript', '')
        },
        markTranslationOrdered: (id, toLan) => patchMeeting(id, { toLan, translationStatus: 'PROCESSING' }),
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
          const { cacheUserId, persistAppVersion } = get()
          if (cacheUserId !== null && cacheUserId !== userId) {
            get().reset()
            set({ persistAppVersion })
          }
          for (const id of leftRecordings()) patchMeeting(id, { sessionStatus: 'processing' })
          // The cache doesn't tell a meeting without a transcript from one whose record was never loaded.
          const open = findOpen(get())
          if (open && !get().meetingDataScopeReady) set({ missingDetail: missingOf(open) })
          set({ cacheUserId: userId, meetingDataScopeReady: true })
        },

        reset() {
          endRequests()
          set(initial)
        },
        invalidateMeetingDataScope: () => set({ meetingDataScopeReady: false }),
        clearRuntimeOnLogout() {
          endRequests()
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

// Each change of the store writes the cache, as far as it fits.
whenMeetingsMadeRoom(() => useMeetingDataStore.setState({}))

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

/**
 * Asks for `count` pages as one large page. More than one page can therefore only be asked for from page 0. The cloud
 * may limit the size of a page: what it gave then tells where the list goes on.
 */
async function queryPages(page: number, count: number, options: CloudJsonOptions): Promise<ListPage> {
  const { content, hasNext } = await meetingService.queryMeetingList(
    { page, pageSize: count * PAGE_SIZE },
    options,
  )
  return {
    content: content
      .map(toMeetingListItem)
      .filter(item => item !== null)
      .map(endLeftRecording),
    meetingPage: count === 1 ? page : Math.max(Math.floor(content.length / PAGE_SIZE) - 1, 0),
    meetingHasNext: hasNext,
  }
}

/** The cloud may still wait for a recorder that has crashed. */
function endLeftRecording(meeting: MeetingListItem): MeetingListItem {
  if (!leftRecordings().includes(meeting.id)) return meeting
  if (meeting.sessionStatus === 'live') return { ...meeting, sessionStatus: 'processing' }
  forgetRecording(meeting.id)
  return meeting
}

/** While a meeting is created or recorded, the list is left as it is. */
function isLiveBusy(): boolean {
  const live = useLiveMeetingStore.getState()
  return live.meetingCreateLoading || hasLiveMeeting(live)
}

const liveId = (): string => selectLiveSessionId(useLiveMeetingStore.getState())

/**
 * What the open meeting lacks until its record is loaded. While it is being recorded here, and while it is being
 * transcribed, there is nothing to load yet.
 */
const missingOf = (meeting: MeetingListItem): State['missingDetail'] =>
  hasMeetingTranscriptData(meeting) || meeting.sessionStatus === 'processing' || meeting.id === liveId()
    ? null
    : { id: meeting.id, failed: false }

const NO_MEETINGS: MeetingListItem[] = []

export const selectScopedMeetings = ({ meetingDataScopeReady, meetings }: State): MeetingListItem[] =>
  meetingDataScopeReady ? meetings : NO_MEETINGS

/** The open meeting. */
export const selectActiveMeeting = (state: State): MeetingListItem | null =>
  (state.meetingDataScopeReady && findOpen(state)) || null

const findOpen = ({ meetings, selectedId }: MeetingList) => findMeeting(meetings, selectedId)

/** Each version of the application begins with an empty cache, but for words that nobody else has heard. */
export async function resetMeetingStoreOnVersionChange(
  askVersion = () => apiRequest('app:version'),
): Promise<void> {
  const version = await askVersion().catch(() => '0.0.0')
  const { persistAppVersion, cacheUserId, meetings, reset } = useMeetingDataStore.getState()
  if (version === persistAppVersion) return
  reset()
  useMeetingDataStore.setState({
    persistAppVersion: version,
    cacheUserId,
    meetings: meetings.filter(({ heard }) => heard?.length),
  })
}
