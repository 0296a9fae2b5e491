import { beforeEach, expect, test, vi } from 'vitest'
import { fakePage, takeToasts, type RelayedReply, type RelayedRequest } from '../base/cloud/fake-page'
import { runAccountDeleted } from '../base/cloud/session-steps'
import { removeSessionToken } from '../base/cloud/session-token'
import { MEETING_CACHE_KEY, storeInPage } from '../base/page-storage'
import { useGoneMeetings } from './gone-meetings'
import { leftRecordings, rememberRecording } from './left-recordings'
import { useLiveMeetingStore } from './live-meeting-store'
import {
  resetMeetingStoreOnVersionChange,
  selectActiveMeeting,
  selectScopedMeetings,
  useMeetingDataStore,
} from './meeting-data-store'
import { withoutLines, type MeetingListItem } from './meeting-records'
import { togglePin } from './page/column/toggle-pin'
import { selectMeeting } from './select-meeting'

const LINE = '{"s":0,"i":1,"text":"Good morning"}'
const store = () => useMeetingDataStore.getState()
function meeting(id: string): MeetingListItem {
  const found = store().meetings.find(listed => listed.id === id)
  if (!found) throw new Error(`${id} isn't listed`)
  return found
}
const ids = () => selectScopedMeetings(store()).map(({ id }) => id)

let left: AbortController
let pages: string[][]
let requests: string[]
let cloud: (request: RelayedRequest) => RelayedReply | Promise<RelayedReply>

/** Lists `pages`; every meeting has a transcript. */
function meetingService({ url }: RelayedRequest): RelayedReply {
  const { pathname, searchParams } = new URL(url)
  if (!pathname.endsWith('/sessions/my'))
    return { body: { code: 0, data: { asr: { processStatus: 'COMPLETED', fullText: LINE } } } }
  const page = Number(searchParams.get('page'))
  const content = pages[page]?.map(id => ({ id, sessionName: id, status: 'COMPLETED' }))
  return { body: { code: 0, data: { content, hasNext: Number(page < pages.length - 1) } } }
}

/** Holds back the next part of the list until the returned function is called. */
function holdList(): () => void {
  let send = (): void => undefined
  const held = new Promise<void>(resolve => (send = resolve))
  cloud = async request => {
    const reply = meetingService(request)
    if (!request.url.includes('sessions/my')) return reply
    cloud = meetingService
    await held
    return reply
  }
  return send
}

beforeEach(() => {
  left = new AbortController()
  vi.stubGlobal('requestAnimationFrame', () => 0)
  requests = []
  takeToasts()
  cloud = meetingService
  pages = [['a', 'b'], ['c']]
  fakePage(request => {
    requests.push(new URL(request.url).pathname.split('/api/')[1] ?? '')
    return cloud(request)
  })
  store().reset()
  useLiveMeetingStore.getState().setLiveMeeting(null)
  store().ensureCacheUserScope('user')
})

test('the first load selects the first meeting; further pages follow, and a moved entry isn’t listed twice', async () => {
  await store().showMeetings()
  expect(selectActiveMeeting(store())).toMatchObject({ id: 'a', transcript: [{ text: 'Good morning' }] })
  pages = [
    ['new', 'a'],
    ['b', 'c'],
  ]
  await store().loadNextMeetings()
  expect(ids()).toEqual(['a', 'b', 'c'])
  expect(store().meetingHasNext).toBe(false)
})

test('a meeting that isn’t listed yet is found, and one that isn’t there changes nothing', async () => {
  pages = [['a'], ['b'], ['c'], ['d']]
  await store().showMeetings()
  await selectMeeting('c', left.signal)
  expect(ids()).toEqual(['a', 'b', 'c'])
  await selectMeeting('gone', left.signal)
  expect(selectActiveMeeting(store())?.id).toBe('c')
})

test.each<[who: string, leaves: () => unknown, opened: string | undefined]>([
  ['whoever waits for it', () => undefined, 'c'],
  ['nobody who has turned to something else', () => left.abort(), 'a'],
  ['nobody who has signed out', () => store().clearRuntimeOnLogout(), undefined],
])('a meeting that is looked for while the list is loading is opened for %s', async (_, leaves, opened) => {
  pages = [['a'], ['b'], ['c']]
  const sendList = holdList()
  void store().showMeetings()
  const search = selectMeeting('c', left.signal)
  leaves()
  sendList()
  await search
  expect(selectActiveMeeting(store())?.id).toBe(opened)
  expect(requests.filter(request => request === 'sessions/my')).toHaveLength(opened === 'c' ? 3 : 1)
})

test('a new meeting is found while a list that was complete is loaded anew', async () => {
  pages = [['a']]
  await store().showMeetings()
  pages = [['new', 'a']]
  const sendList = holdList()
  void store().reloadMeetings()
  const search = selectMeeting('new', left.signal)
  sendList()
  await search
  expect(selectActiveMeeting(store())?.id).toBe('new')
})

test('a reload keeps all meetings listed and the last one open, though the cloud gives smaller pages than asked for', async () => {
  const all = Array.from({ length: 16 }, (_, index) => `m${index}`)
  cloud = request => {
    const { pathname, searchParams } = new URL(request.url)
    if (!pathname.endsWith('/my'))
      return all.some(id => pathname.endsWith(id)) ? meetingService(request) : { body: { code: 3001 } }
    const size = Math.min(Number(searchParams.get('pageSize')), 7)
    const start = Number(searchParams.get('page')) * size
    const content = all.slice(start, start + size).map(id => ({ id }))
    return { body: { code: 0, data: { content, hasNext: start + size < all.length } } }
  }
  const loadRest = async () => {
    while (store().meetingHasNext) await store().loadNextMeetings()
  }
  await store().reloadMeetings()
  await loadRest()
  await store().openMeeting('m15')
  await store().reloadMeetings()
  expect(ids()).toEqual(all)
  expect(selectActiveMeeting(store())?.id).toBe('m15')
  await loadRest()
  expect(ids()).toEqual(all)

  all.splice(13, 1) // deleted on another computer
  await store().reloadMeetings()
  await loadRest()
  await vi.waitFor(() => expect(ids()).toEqual(all))
})

test.each<[load: 'reloadMeetings' | 'loadNextMeetings', outcome: string]>([
  ['reloadMeetings', 'the deleted one doesn’t come back with its answer'],
  ['loadNextMeetings', 'the first of the next page isn’t missed'],
])('when a meeting is deleted during %s, %s', async load => {
  await store().showMeetings()
  const sendList = holdList()
  const loading = store()[load]()
  await vi.waitFor(() => expect(requests.at(-1)).toBe('sessions/my'))
  pages = [['b', 'c']]
  await store().deleteMeeting('a')
  sendList()
  await loading
  expect(ids()).toEqual(['b', 'c'])
})

test('a meeting that turns out to be deleted elsewhere hides no other one', async () => {
  pages = [['a', 'b'], ['c', 'd'], ['e']]
  await store().showMeetings()
  await store().loadNextMeetings()
  pages = [
    ['a', 'c'],
    ['d', 'e'],
  ]
  cloud = request => (request.url.endsWith('/b') ? { body: { code: 3001 } } : meetingService(request))
  await store().openMeeting('b')
  while (store().meetingHasNext) await store().loadNextMeetings()
  expect(ids()).toEqual(['a', 'c', 'd', 'e'])
})

test('a meeting that is unpinned while the list goes on loading moves down and hides no other one', async () => {
  pages = [['pinned', 'b'], ['c', 'd'], ['e']]
  await store().showMeetings()
  store().markMeetingPinnedLocally('pinned', true)
  const sendPage = holdList()
  const loading = store().loadNextMeetings()
  pages = [['b', 'c'], ['d', 'pinned'], ['e']]
  const unpinned = togglePin(meeting('pinned'))
  await vi.waitFor(() => expect(meeting('pinned').pinned).toBe(false))
  sendPage()
  await Promise.all([loading, unpinned])
  while (store().meetingHasNext) await store().loadNextMeetings()
  expect(ids()).toEqual(['b', 'c', 'd', 'pinned', 'e'])
})

test('while the list hangs, a pin can be taken back, and another load brings the list', async () => {
  await store().showMeetings()
  holdList()
  void togglePin(meeting('b'))
  await vi.waitFor(() => expect(meeting('b').pinned).toBe(true))
  pages = [['new', 'a', 'b']]
  await togglePin(meeting('b'))
  expect(meeting('b').pinned).toBe(false)
  expect(ids()).toEqual(['new', 'a', 'b'])
})

test('a pin that is answered after its user has signed out loads no list', async () => {
  await store().showMeetings()
  requests = []
  const pinned = togglePin(meeting('b'))
  removeSessionToken()
  await pinned
  expect(requests).toEqual(['sessions/b/pin'])
})

test('the list goes on after a quiet refresh has failed', async () => {
  await store().showMeetings()
  cloud = () => {
    cloud = meetingService
    return { body: { code: 1002 } }
  }
  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 31_000)
  void store().showMeetings()
  while (store().meetingHasNext) await store().loadNextMeetings()
  expect(ids()).toEqual(['a', 'b', 'c'])
})

test.each([{ code: 1002 }, { code: 0, data: { content: 'busy' } }])(
  'a meeting isn’t missed when one was deleted elsewhere since a quiet refresh was answered with %j',
  async body => {
    pages = [['a', 'b'], ['c', 'd'], ['e']]
    await store().showMeetings()
    cloud = () => ({ body })
    vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 31_000)
    await store().showMeetings()
    expect([ids(), store().meetingListState]).toEqual([['a', 'b'], 'there'])
    cloud = meetingService
    pages = [
      ['b', 'c'],
      ['d', 'e'],
    ]
    while (store().meetingHasNext) await store().loadNextMeetings()
    expect(ids()).toEqual(expect.arrayContaining(['b', 'c', 'd', 'e']))
    expect(takeToasts()).toEqual([])
  },
)

test('a quiet reload keeps selection and transcripts, and isn’t repeated within half a minute', async () => {
  await store().showMeetings()
  await store().openMeeting('b')
  pages = [['new', 'a', 'b']]
  const reload = () => store().showMeetings()
  await reload()
  expect(ids()).toEqual(['a', 'b'])

  vi.spyOn(performance, 'now').mockReturnValueOnce(performance.now() + 31_000)
  await reload()
  expect(ids()).toEqual(['new', 'a', 'b'])
  expect(selectActiveMeeting(store())?.id).toBe('b')
  expect(meeting('a').transcript).toHaveLength(1)
})

test('the answer to an earlier user’s request reaches nobody', async () => {
  let answer!: (reply: RelayedReply) => void
  cloud = () => new Promise(resolve => (answer = resolve))
  const load = store().reloadMeetings()
  await vi.waitFor(() => expect(requests).toHaveLength(1))
  store().clearRuntimeOnLogout()
  store().ensureCacheUserScope('somebody else')
  answer({ body: { code: 0, data: { content: [{ id: 'secret' }] } } })
  await load
  expect(ids()).toEqual([])
  expect(store().meetingListState).toBe('loading')
})

test('with the account go its meetings, but nobody else’s', async () => {
  await store().showMeetings()
  runAccountDeleted({ email: '', name: '', userId: 'somebody else' })
  expect(ids()).toEqual(['a', 'b'])
  runAccountDeleted({ email: '', name: '', userId: 'user' })
  expect(store()).toMatchObject({ meetings: [], selectedId: null })
})

test('while a meeting is recorded the list is only reloaded by force, and it stays open though the cloud doesn’t know it yet', async () => {
  await store().showMeetings()
  store().addRecording({ ...withoutLines(meeting('a')), id: 'live', sessionStatus: 'live' })
  useLiveMeetingStore.setState({ liveMeeting: { sessionId: 'live' } as never })
  requests = []
  cloud = request => (request.url.endsWith('/live') ? { body: { code: 3001 } } : meetingService(request))
  await store().reloadMeetings()
  expect(requests).toEqual([])
  await store().reloadMeetings({ force: true })
  expect(requests).toContain('sessions/my')
  expect(selectActiveMeeting(store())?.id).toBe('live')
  // The page that follows the recording would say that its record can't be loaded.
  expect(store().missingDetail).toBeNull()
})

test('a meeting that has ended here isn’t live again because the cloud notices it late', async () => {
  await store().showMeetings()
  store().markMeetingEndedLocally('b')
  const content = ['a', 'b'].map(id => ({ id, status: 'RECORDING' }))
  cloud = () => ({ body: { code: 0, data: { content } } })
  await store().reloadMeetings()
  expect(store().meetings.map(({ sessionStatus }) => sessionStatus)).toEqual(['live', 'processing'])
  cloud = () => ({ body: { code: 0, data: { status: 'RECORDING', sessionName: 'Budget' } } })
  await store().renameMeeting('b', 'Budget')
  expect(meeting('b')).toMatchObject({ title: 'Budget', sessionStatus: 'processing' })
})

test('a recording that has crashed is over, whoever signs in until the cloud notices', async () => {
  rememberRecording('crashed')
  const listCrashed = async (status: string) => {
    cloud = () => ({ body: { code: 0, data: { status, content: [{ id: 'crashed', status }] } } })
    await store().reloadMeetings()
    return meeting('crashed').sessionStatus
  }
  expect(await listCrashed('RECORDING')).toBe('processing')
  store().ensureCacheUserScope('somebody else')
  await store().showMeetings()
  store().ensureCacheUserScope('its user')
  expect(await listCrashed('RECORDING')).toBe('processing')
  expect(await listCrashed('COMPLETED')).toBe('completed')
  expect(leftRecordings()).toEqual([])
})

test('words that were heard live stay with their meeting until its transcript is complete', async () => {
  await store().showMeetings()
  store().markMeetingEndedLocally('b')
  store().keepHeardLines('b', [{ id: '1', speaker: '1', text: 'Good', time: '00:00' }])
  const answerWith = (processStatus: string) => {
    cloud = request =>
      request.url.includes('/sessions/my')
        ? meetingService(request)
        : { body: { code: 0, data: { asr: { processStatus } } } }
  }
  for (const status of ['NOT_STARTED', 'PROCESSING', 'FAILED']) {
    answerWith(status)
    await store().reloadMeetings()
    await store().openMeeting('b')
    expect(meeting('b').heard).toHaveLength(1)
  }
  answerWith('COMPLETED')
  await store().refreshMeeting('b')
  expect(meeting('b').heard).toBeUndefined()
})

test('what was heard live outlives a full storage, in which the cache makes room for something else', async () => {
  await store().showMeetings()
  store().keepHeardLines('b', [{ id: '1', speaker: '1', text: 'Only here', time: '00:00' }])
  const cache = () => localStorage.getItem(MEETING_CACHE_KEY)
  await vi.waitFor(() => expect(cache()).toContain('Only here'), 3000)
  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  storeInPage('settings', 'new')
  expect([localStorage.getItem('settings'), cache()]).toEqual(['new', null])
  await vi.waitFor(() => expect(cache()).toContain('Only here'), 3000)
})

test('what was heard live outlives a list that doesn’t name it, and an update, but not its meeting', async () => {
  await store().showMeetings()
  store().keepHeardLines('b', [{ id: '1', speaker: '1', text: 'Good', time: '00:00' }])
  let record: RelayedReply = { body: { code: 0, data: { asr: { processStatus: 'PROCESSING' } } } }
  cloud = ({ url }) => (url.includes('/sessions/my') ? { body: { code: 0, data: {} } } : record)
  const reload = async () => {
    requests = []
    await store().reloadMeetings()
    await vi.waitFor(() => expect(requests).toContain('sessions/b'))
  }
  await reload()
  expect(meeting('b').heard).toHaveLength(1)
  await resetMeetingStoreOnVersionChange(() => Promise.resolve('3.0.0'))
  store().ensureCacheUserScope('user')
  await reload()
  expect(meeting('b').heard).toHaveLength(1)

  record = { body: { code: 3001 } }
  await reload()
  await vi.waitFor(() => expect(ids()).toEqual([]))
})

test('a meeting that was deleted elsewhere gives way to the first one without an error', async () => {
  await store().showMeetings()
  await store().openMeeting('b')
  cloud = request => (request.url.endsWith('/b') ? { body: { code: 3001 } } : meetingService(request))
  pages = [['a', 'c']]
  await store().reloadMeetings()
  await vi.waitFor(() => expect(ids()).toEqual(['a', 'c']))
  expect(selectActiveMeeting(store())?.id).toBe('a')
  expect(takeToasts()).toEqual([])
})

test('a meeting that the cloud has missed for a moment counts as gone until it is listed again', async () => {
  await store().showMeetings()
  cloud = request => (request.url.endsWith('/b') ? { body: { code: 3001 } } : meetingService(request))
  await store().openMeeting('b')
  expect([ids(), useGoneMeetings.getState().ids]).toEqual([['a'], ['b']])
  cloud = meetingService
  await store().reloadMeetings({ force: true })
  expect([ids(), useGoneMeetings.getState().ids]).toEqual([['a', 'b'], []])
})

test.each<[code: number, toasts: string[]]>([
  [3001, ['Session not found']],
  [1002, []],
])('whoever chooses a meeting whose text is there learns of the error %i: %j', async (code, toasts) => {
  await store().showMeetings()
  await store().openMeeting('b')
  await store().openMeeting('a')
  cloud = request => (request.url.endsWith('/b') ? { body: { code } } : meetingService(request))
  await store().openMeeting('b', { silent: true, chosen: true })
  await vi.waitFor(() => expect(ids()).toHaveLength(code === 3001 ? 1 : 2))
  await new Promise(resolve => setTimeout(resolve, 20))
  expect(takeToasts()).toEqual(toasts)
})

test('a listed meeting whose detail can’t be loaded says so until it is there', async () => {
  await store().reloadMeetings()
  cloud = () => ({ body: { code: 1002 } })
  const replaced = store().openMeeting('b')
  const load = store().openMeeting('b')
  await replaced
  expect(store().missingDetail).toEqual({ id: 'b', failed: false })
  await load
  expect(store().missingDetail).toEqual({ id: 'b', failed: true })
  cloud = meetingService
  await store().openMeeting('b')
  expect(store().missingDetail).toBeNull()
})

test.each<[since: string, happens: () => unknown, toasts: string[]]>([
  ['has opened another one', () => store().openMeeting('a'), []],
  ['is recording one', () => store().addRecording({ ...meeting('a'), id: 'live' }), []],
  ['has its record from another request', () => store().refreshMeeting('b'), ['Internal error']],
])('a meeting that can’t be loaded isn’t called missing to whoever %s since', async (_, happens, toasts) => {
  await store().reloadMeetings()
  let refuse = (): void => undefined
  cloud = () => new Promise(resolve => (refuse = () => resolve({ body: { code: 1002 } })))
  const first = store().openMeeting('b')
  await vi.waitFor(() => expect(requests.at(-1)).toBe('sessions/b'))
  cloud = meetingService
  await happens()
  refuse()
  await first
  expect(store().missingDetail?.failed).toBeFalsy()
  expect(takeToasts()).toEqual(toasts)
})

test('a meeting that is renamed and pinned while its record is loading keeps its new name and its pin', async () => {
  await store().reloadMeetings()
  let answer = (): void => undefined
  const data = { sessionName: 'b', pinned: false }
  cloud = () => new Promise(resolve => (answer = () => resolve({ body: { code: 0, data } })))
  const load = store().openMeeting('b')
  await vi.waitFor(() => expect(requests.at(-1)).toBe('sessions/b'))
  cloud = () => ({ body: { code: 0, data: { sessionName: 'Budget' } } })
  await store().renameMeeting('b', 'Budget')
  store().markMeetingPinnedLocally('b', true)
  answer()
  await load
  expect(meeting('b')).toMatchObject({ title: 'Budget', pinned: true })
})

test('a transcript that is ordered anew while its meeting’s record is loading doesn’t seem to be there', async () => {
  await store().reloadMeetings()
  const record = (processStatus: string, languageCode: string) => ({
    body: { code: 0, data: { languageCode, asr: { processStatus, fullText: LINE } } },
  })
  cloud = () => {
    cloud = () => record('PROCESSING', 'en')
    store().markTranscriptOrdered('b', 'en')
    return record('COMPLETED', 'zh')
  }
  await store().refreshMeeting('b')
  expect(meeting('b')).toMatchObject({ transcriptStatus: 'PROCESSING', language: 'en' })
})

test('a pinned meeting stays pinned when it is opened, though its record has a 0 for that', async () => {
  cloud = ({ url }) => {
    const data = url.includes('/my') ? { content: [{ id: 'a', pinned: 1 }] } : { pinned: 0 }
    return { body: { code: 0, data } }
  }
  await store().reloadMeetings()
  expect(store().missingDetail).toBeNull()
  expect(meeting('a').pinned).toBe(true)
})

test('deleting the selected meeting selects the next; a refused deletion changes nothing', async () => {
  await store().showMeetings()
  store().setIntelCacheEntry('a', { summaryMarkdown: 'What was said' })
  await store().deleteMeeting('a')
  expect(JSON.stringify(store())).not.toContain('What was said')
  expect(selectActiveMeeting(store())?.id).toBe('b')
  cloud = () => ({ body: { code: 2003 } })
  await expect(store().deleteMeeting('b')).rejects.toThrow('No permission')
  expect(ids()).toEqual(['b'])
})

test('a new version of the application empties the cache once, and shows nobody else what was heard', async () => {
  const update = () => resetMeetingStoreOnVersionChange(() => Promise.resolve('2.0.0'))
  await store().showMeetings()
  store().keepHeardLines('b', [{ id: '1', speaker: '1', text: 'Good', time: '00:00' }])
  await update()
  store().ensureCacheUserScope('somebody else')
  expect(ids()).toEqual([])
  await store().showMeetings()
  await update()
  expect(ids()).toEqual(['a', 'b'])
})
