import type { Page } from '@playwright/test'
import type { Application } from '../e2e/application'
import { openMeetings } from '../e2e/people'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { newMeeting } from '../standins/cloud/meetings'
import type { Cloud } from '../standins/cloud/server'
import { withApplication } from './application'
import { watchWork } from './page-work'
import { report } from './report'

const MEETINGS = 1000
/** The list grows by so many at a time. */
const STEP = 5
const STEPS = 20

/** What the page has to do for five more meetings below a thousand that are listed already. */
export default () => withApplication(meetingList)

async function meetingList(application: Application, cloud: Cloud): Promise<void> {
  const { all } = cloud.state.meetings
  for (let number = 0; number < MEETINGS + STEP * STEPS; number++) {
    const meeting = newMeeting({
      owner: SAMPLE_ACCOUNT.email,
      name: `Meeting ${number}`,
      createdAt: '2024-05-01 08:00',
    })
    all.set(meeting.id, meeting)
  }
  const page = await openMeetings(application, cloud)
  const work = await watchWork(page)
  const costOfStep = async (listed: number) => {
    await scrollDown(page, listed)
    const before = await work()
    await scrollDown(page, listed + STEP * STEPS)
    return ((await work()) - before) / STEPS
  }
  const short = await costOfStep(STEP)
  const long = await costOfStep(MEETINGS)
  report('Five more meetings below 1,000', long, ['below the first ones', short], 80)
}

/** Scrolls to the end of the list until so many meetings are listed. */
const scrollDown = (page: Page, wanted: number): Promise<void> =>
  page.evaluate(async count => {
    while (document.querySelectorAll('.row').length < count) {
      const list = document.querySelector('.list')
      list?.scrollTo(0, list.scrollHeight)
      await new Promise(resolve => requestAnimationFrame(resolve))
    }
  }, wanted)
