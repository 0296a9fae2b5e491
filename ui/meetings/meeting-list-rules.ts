import { withKnownRecord, type MeetingListItem } from './meeting-records'

/**
 * The user's meetings as far as they are known here, and what becomes of them when the cloud answers.
 * `meeting-data-store.ts` asks the cloud and keeps what these rules answer.
 */
export interface MeetingList {
  /** One record for each meeting, in the cloud's order. */
  meetings: MeetingListItem[]
  /** The open meeting. From the first page on there is one, as long as any is listed. */
  selectedId: string | null
  /** The last page that was loaded, counted from 0; -1 before the first one and after a failure. */
  meetingPage: number
  meetingHasNext: boolean
  /** Listed meetings that no page has named since the list was last loaded from its start. */
  unconfirmed: string[]
  /** How many pages in a row named no further meeting. */
  pagesInVain: number
}

export interface ListPage extends Pick<MeetingList, 'meetingPage' | 'meetingHasNext'> {
  content: MeetingListItem[]
}

/** A cloud that always says "there is more" isn't asked for ever. */
const MOST_PAGES_IN_VAIN = 10

export const findMeeting = (meetings: MeetingListItem[], id: string | null): MeetingListItem | undefined =>
  meetings.find(meeting => meeting.id === id)

/**
 * Takes the first page of a list that is loaded anew. A meeting that it should have named is gone, unless it is being
 * recorded, is open or has words that only this page has heard: the cloud may just not list it.
 */
export function startList(list: MeetingList, page: ListPage, liveId: string): MeetingList {
  const { meetings, selectedId } = list
  const named = withRecords(page, meetings)
  const last = named.findLast(({ id }) => findMeeting(meetings, id))
  /** What stands behind this place belongs to further pages. */
  const end = page.meetingHasNext ? meetings.findIndex(({ id }) => id === last?.id) : Infinity
  const order = [...named]
  /** A meeting that stays follows the one before it. */
  let place = 0
  for (const [index, meeting] of meetings.entries()) {
    const { id, heard } = meeting
    if (findMeeting(named, id)) place = order.findIndex(again => again.id === id) + 1
    else if (index > end && id !== liveId) place = order.push(meeting)
    else if (id === liveId || id === selectedId || heard?.length) order.splice(place++, 0, meeting)
  }
  const unconfirmed = order.filter(({ id }) => !findMeeting(named, id)).map(({ id }) => id)
  return afterPage(page, { ...list, meetings: order, unconfirmed, pagesInVain: 0 })
}

/** Takes the page that follows the last one. A new meeting shifts the pages: this one may begin with known ones. */
export function continueList(list: MeetingList, page: ListPage): MeetingList {
  const isConfirmed = ({ id }: MeetingListItem) => !list.unconfirmed.includes(id)
  const named = withRecords(page, list.meetings)
  const further = named.filter(meeting => !findMeeting(list.meetings, meeting.id) || !isConfirmed(meeting))
  const others = list.meetings
    .filter(({ id }) => !findMeeting(further, id))
    .map(meeting => findMeeting(named, meeting.id) ?? meeting)
  return afterPage(page, {
    ...list,
    meetings: others.toSpliced(others.findLastIndex(isConfirmed) + 1, 0, ...further),
    unconfirmed: list.unconfirmed.filter(id => !findMeeting(further, id)),
    pagesInVain: further.length > 0 ? 0 : list.pagesInVain + 1,
  })
}

/** What the page says of each meeting, with what is known of it from before. The cloud may name a meeting twice. */
function withRecords({ content }: ListPage, known: MeetingListItem[]): MeetingListItem[] {
  const entries = new Map(content.map(entry => [entry.id, entry]))
  return [...entries.values()].map(entry => withKnownRecord(entry, findMeeting(known, entry.id)))
}

const afterPage = ({ content, meetingPage, meetingHasNext }: ListPage, list: MeetingList): MeetingList => ({
  ...list,
  selectedId: list.selectedId ?? list.meetings[0]?.id ?? null,
  meetingPage,
  meetingHasNext: meetingHasNext && content.length > 0 && list.pagesInVain < MOST_PAGES_IN_VAIN,
})

/** Opens a meeting whose recording has just begun. It stands where the cloud will list it: below the pinned ones. */
export function addRecording(list: MeetingList, meeting: MeetingListItem): MeetingList {
  const others = list.meetings.filter(({ id }) => id !== meeting.id)
  const place = others.filter(({ pinned }) => pinned).length
  return { ...list, meetings: others.toSpliced(place, 0, meeting), selectedId: meeting.id }
}

/**
 * In the place of the open meeting, the first one is opened. The cloud's list moves up, and the last page ends with a
 * meeting that isn't known yet: that page is asked for again.
 */
export function removeMeeting(list: MeetingList, id: string): MeetingList {
  const meetings = list.meetings.filter(meeting => meeting.id !== id)
  return {
    ...list,
    meetings,
    meetingPage: Math.max(list.meetingPage - 1, -1),
    selectedId: list.selectedId === id ? (meetings[0]?.id ?? null) : list.selectedId,
  }
}
