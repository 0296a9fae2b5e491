/*
 * Gives the cloud one very long and one very short meeting, opens them in turn and times the
 * switch between their tabs. The clock runs inside the page, so the messages between test and
 * browser don't count. The median of nine runs is reported for each tab, the long meeting beside
 * the short one.
 */
import type { Page } from '@playwright/test'
import type { Application } from '../e2e/application'
import { startAt } from '../e2e/people'
import { SAMPLE_ACCOUNT } from '../standins/cloud/accounts'
import { newMeeting, type Meeting } from '../standins/cloud/meetings'
import { mindMapJson } from '../standins/cloud/meetings-texts'
import type { Cloud } from '../standins/cloud/server'
import { withApplication } from './application'
import { median } from './figures'
import { report } from './report'

const RUNS = 9

/** From the click on a tab to the frame that shows it: a very long meeting beside a very short one. */
export default () => withApplication(meetingViews)

async function meetingViews(application: Application, cloud: Cloud): Promise<void> {
  const meetings = [meetingOf('Long', 10_000, 500), meetingOf('Short', 5, 5)]
  // The whole map is replaced before the application starts, so the list holds these two meetings
  // and their names find one row each.
  cloud.state.meetings.all = new Map(meetings.map(meeting => [meeting.id, meeting]))

  const page = await startAt(application, '/meetings')
  const times: Record<string, Awaited<ReturnType<typeof timeTabs>>> = {}
  for (const { name } of meetings) {
    await page.locator('.row', { hasText: name }).click()
    times[name] = await timeTabs(page)
  }
  const { Long, Short } = times
  if (!Long || !Short) throw new Error('A meeting is missing')
  report('Transcript of 10,000 lines', Long.transcript, ['of 5 lines', Short.transcript], 200)
  report('Mind map of 500 nodes', Long.map, ['of 5 nodes', Short.map], 300)
}

function meetingOf(name: string, lines: number, nodes: number): Meeting {
  const texts = [
    'Let us move it.',
    'The scanners arrive that same morning, and nobody has seen them yet. '.repeat(3),
  ]
  // The root `Map` is the remaining node. Five nodes give the root, Branch 0 and its Details 1 to
  // 3; the deeper indent puts a detail under the branch before it.
  const branches = Array.from({ length: nodes - 1 }, (_, index) =>
    index % 5 ? `    Detail ${index} of the branch` : `  Branch ${index}`,
  )
  const meeting = newMeeting({
    owner: SAMPLE_ACCOUNT.email,
    name,
    lines: Array.from({ length: lines }, (_, index) => ({
      at: index * 4000,
      speaker: `${index % 7}`,
      text: { en: `${index}: ${texts[index % 2]}` },
    })),
    transcript: { status: 'COMPLETED', language: 'en', redone: 0 },
  })
  const part = (content: string) => ({ status: 'COMPLETED', content, errorMessage: '' }) as const
  const map = mindMapJson(['Map', ...branches].join('\n'))
  meeting.intel.set('en', { summary: part('# Summary'), mindMap: part(map) })
  return meeting
}

async function timeTabs(page: Page): Promise<{ transcript: number; map: number }> {
  const transcript: number[] = []
  const map: number[] = []
  // The transcript has to be showing before the first run. As the loop goes to the mind map first
  // and then back, each press really changes the tab.
  await page.locator('.line').first().waitFor()
  for (let run = 0; run < RUNS; run++) {
    map.push(await timeTab(page, 'Mind map', '.map-lines path[d^=M]'))
    transcript.push(await timeTab(page, 'Transcript', '.line'))
  }
  return { transcript: median(transcript), map: median(map) }
}

const timeTab = (page: Page, name: string, sign: string): Promise<number> =>
  page.getByRole('tab', { name }).evaluate(async (tab, shown) => {
    const start = performance.now()
    // The press of the button is sent without a release or a click, so the tab has to react to
    // `mousedown` itself.
    tab.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
    let drawn = false
    while (!drawn) {
      // Being in the document isn't enough, since a tab's content may be there but hidden. The
      // wait below follows even a successful look, so the time reaches into the next frame.
      drawn = document.querySelector(shown)?.checkVisibility() ?? false
      await new Promise(resolve => requestAnimationFrame(resolve))
    }
    return performance.now() - start
  }, sign)
