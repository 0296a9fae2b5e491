import { expect, test } from 'vitest'
import { randomBelow } from '../base/random-below'
import {
  addRecording,
  continueList,
  findMeeting,
  removeMeeting,
  startList,
  type ListPage,
  type MeetingList,
} from './meeting-list-rules'
import { toMeetingListItem, type MeetingListItem } from './meeting-records'

const nothing: MeetingList = {
  meetings: [],
  selectedId: null,
  meetingPage: -1,
  meetingHasNext: true,
  unconfirmed: [],
  pagesInVain: 0,
}
const PAGE = 2
const LINES = [{ id: '0', speaker: '', text: 'Good morning', time: '00:00' }]
const entry = (id: string) => toMeetingListItem({ id }) as MeetingListItem
const idsOf = ({ meetings }: MeetingList) => meetings.map(({ id }) => id)

/** `count` pages of the cloud's list, as one. */
const pageOf = (cloud: string[], first: number, count = 1): ListPage => ({
  content: cloud.slice(first * PAGE, (first + count) * PAGE).map(entry),
  meetingPage: first + count - 1,
  meetingHasNext: cloud.length > (first + count) * PAGE,
})
const listOf = (ids: string) => startList(nothing, pageOf(ids.split(' '), 0, 9), '')

test.each<[what: string, list: MeetingList, cloud: string, listed: string]>([
  ['what lies beyond the page stays', listOf('a b c d e f'), 'a b c d e f', 'a b c d e f'],
  ['what it should have named is gone', listOf('a b c d e f'), 'a c d e f', 'a c d e f'],
  ['a meeting that was pinned takes no other away', listOf('a b c d e f'), 'e a b c d f', 'e a b c d f'],
  ['new ones stand before the old ones, however many', listOf('a b'), 'u v w x y a b', 'u v w x a b'],
  [
    'a recording that the cloud doesn’t list yet is the newest',
    addRecording(listOf('a b'), entry('live')),
    'u v w x y a b',
    'live u v w x a b',
  ],
])('a list is loaded anew: %s', (_, list, cloud, listed) =>
  expect(idsOf(startList(list, pageOf(cloud.split(' '), 0, 2), 'live')).join(' ')).toBe(listed),
)

test('a further page that names a known meeting again brings its new name and leaves its lines', () => {
  const known = { ...entry('b'), transcriptStatus: 'COMPLETED' as const, transcript: LINES }
  const list = { ...listOf('a b'), meetings: [entry('a'), known] }
  const content = [{ ...entry('b'), title: 'Budget' }, entry('c')]
  const { meetings } = continueList(list, { ...pageOf([], 1), content })
  expect(meetings).toEqual([entry('a'), { ...known, title: 'Budget' }, entry('c')])
})

test('a cloud that repeats a page isn’t asked for ever, nor one that gives an empty page', () => {
  const again = { ...pageOf(['a', 'b'], 0), meetingHasNext: true }
  let list = startList(nothing, again, '')
  let asked = 0
  for (; list.meetingHasNext && asked < 99; asked++) list = continueList(list, again)
  expect(asked).toBe(10)
  list = startList(list, again, '')
  expect(list.meetingHasNext).toBe(true)
  expect(continueList(list, { ...again, content: [] }).meetingHasNext).toBe(false)
})

/**
 * Plays what the user, other computers and the cloud do. The laws: the open meeting changes only when the user opens,
 * records or deletes one, or when it is gone at the cloud. What was loaded or heard stays. No meeting of the cloud
 * leaves the list, and in the end the list is the cloud's.
 */
test('whatever happens, the open meeting stays open, and what is known stays known', () => {
  const random = randomBelow(33)
  const pick = <T>(of: readonly T[]): T | undefined => of[random(of.length)]

  for (let round = 0; round < 150; round++) {
    let cloud = Array.from({ length: random(30) }, (_, index) => `${index}`)
    let list = nothing
    let live = ''
    let open: string | null = null
    const loaded = new Set<string>()
    const heard = new Set<string>()
    const history: string[] = []

    const change = (id: string, patch: Partial<MeetingListItem>) => {
      const meetings = list.meetings.map(meeting => (meeting.id === id ? { ...meeting, ...patch } : meeting))
      list = { ...list, meetings }
    }
    const without = (ids: string[], gone?: string) => ids.filter(id => id !== gone)
    const remove = (id: string) => {
      if (open === id) open = without(idsOf(list), id)[0] ?? null
      list = removeMeeting(list, id)
      loaded.delete(id)
      heard.delete(id)
    }
    /** Some pages name a meeting twice. */
    const ask = (first: number, count: number): ListPage => {
      const page = pageOf(cloud, first, count)
      const again = random(4) === 0 ? page.content.slice(-2, -1) : []
      return { ...page, content: [...page.content, ...again] }
    }
    const reload = () => {
      const count = Math.min(Math.ceil((list.meetings.length + 1) / PAGE), 4)
      list = startList(list, ask(0, count), live)
    }
    const next = () => {
      if (list.meetingHasNext) list = continueList(list, ask(list.meetingPage + 1, 1))
    }
    const listRecording = () => {
      if (live && !cloud.includes(live)) cloud.unshift(live)
    }
    const endRecording = () => {
      if (!live) return
      listRecording()
      change(live, { heard: LINES })
      heard.add(live)
      live = ''
    }
    const steps = {
      reload,
      next,
      listRecording,
      endRecording,
      listIsEmptyForOnce() {
        list = startList(list, { content: [], meetingPage: 0, meetingHasNext: false }, live)
        for (const id of loaded) if (!findMeeting(list.meetings, id)) loaded.delete(id)
      },
      open() {
        const id = pick(idsOf(list))
        if (!id) return
        open = id
        list = { ...list, selectedId: id }
        change(id, { transcriptStatus: 'PROCESSING', transcript: LINES })
        loaded.add(id)
      },
      record() {
        if (live) return
        open = live = `live ${history.length}`
        list = addRecording(list, entry(live))
      },
      addElsewhere: () => cloud.unshift(`new ${history.length}`),
      pin() {
        const id = pick(cloud)
        if (id) cloud = [id, ...without(cloud, id)]
        reload()
      },
      delete() {
        const id = pick(cloud)
        if (id === live) return
        cloud = without(cloud, id)
        if (id && random(2) > 0) remove(id) // else another computer has deleted it
        reload()
      },
      askForRecord() {
        const id = [open, ...heard].find(known => known && known !== live && !cloud.includes(known))
        if (id) remove(id)
      },
    }

    for (let step = 0; step < 40; step++) {
      const name = pick(Object.keys(steps) as (keyof typeof steps)[]) ?? 'next'
      const before = name === 'listIsEmptyForOnce' ? [] : idsOf(list)
      history.push(name)
      steps[name]()
      const ids = idsOf(list)
      open ??= ids[0] ?? null
      expect({
        history,
        open: findMeeting(list.meetings, list.selectedId)?.id ?? null,
        twice: ids.length - new Set(ids).size,
        left: before.filter(id => cloud.includes(id) && !ids.includes(id)),
        lostLines: [...loaded].filter(id => findMeeting(list.meetings, id)?.transcript.length === 0),
        lostWords: [...heard].filter(id => !findMeeting(list.meetings, id)?.heard),
      }).toEqual({ history, open, twice: 0, left: [], lostLines: [], lostWords: [] })
    }

    endRecording()
    reload()
    while (list.meetingHasNext) next()
    expect([history, idsOf(list).filter(id => cloud.includes(id))]).toEqual([history, cloud])
  }
})
