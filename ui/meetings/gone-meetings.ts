import { create } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { ownRecords, whenOwnRecordsGo } from '../base/cloud/own-records'

interface GoneMeetings {
  ids: string[]
}

/** The meetings that were deleted since the user is here. What names one elsewhere in the application can let go of it. */
export const useGoneMeetings = create<GoneMeetings>()(
  persist((): GoneMeetings => ({ ids: [] }), {
    name: 'ternwick-gone-meetings',
    storage: createJSONStorage<GoneMeetings>(() => ownRecords),
  }),
)
whenOwnRecordsGo(() => useGoneMeetings.setState({ ids: [] }))

export function noteGoneMeeting(id: string): void {
  useGoneMeetings.setState(({ ids }) => ({ ids: [...ids, id] }))
}

/** The cloud may have missed a meeting only for a moment. Once it is listed again, questions can be about it again. */
export function noteListedMeetings(listed: readonly { id: string }[]): void {
  useGoneMeetings.setState(({ ids }) => ({ ids: ids.filter(gone => listed.every(({ id }) => id !== gone)) }))
}
