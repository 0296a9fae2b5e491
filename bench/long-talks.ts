/*
 * Writes a hundred long talks and a short one into the application's home, starts it, and measures
 * the page at three moments: while the talks are named, while a talk is opened, and while an
 * answer of 3,000 words grows. Switching is timed inside the page. The other figures come from an
 * array on the page's `window`, which `watchTasks` fills and `longestTask` empties, so a call to
 * `longestTask` also marks where the next measurement begins.
 */
import type { Page } from '@playwright/test'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Application } from '../e2e/application'
import { startGateway } from '../e2e/host-api'
import { goTo, startSignedIn } from '../e2e/people'
import { setMoods } from '../standins/runtime/moods'
import { withApplication } from './application'
import { median } from './figures'
import { report } from './report'

const TALKS = 100
const MESSAGES = 1000
const RUNS = 7
/** As fast as a fast model writes. */
const WORD_MS = 5
const ANSWER_WORDS = 3000

const ANSWER = `Only **offer B** can, and only with its larger battery:

- at −10 °C all three work a whole shift
- at −24 °C offer C loses half its battery within an hour

\`\`\`python
left = battery.at(temperature=-24).after(hours=8)
\`\`\`

Ask for the data sheet before you order: the offer names nothing but the temperature of storage.`

/** A hundred talks of a thousand messages: from the click on one until it is shown, and how an answer grows in it. */
export default () => withApplication(longTalks)

async function longTalks(application: Application): Promise<void> {
  // The talks and the pace of the answers are laid down before the application starts, so it finds
  // them at its first look.
  writeTalks(join(application.home, '.openclaw/agents/main/sessions'))
  setMoods({ wordMs: WORD_MS }, join(application.home, 'tmp'))

  const page = await startSignedIn(application)
  await page.waitForURL(/devices/)
  await startGateway()
  await watchTasks(page)
  await goTo(page, '/chat')
  await page.locator('.answer').first().waitFor()
  // The tasks so far have loaded the page's code and don't count.
  await longestTask(page)
  await page
    .getByText(`Question 0 of talk ${TALKS - 1}`, { exact: true })
    .first()
    .waitFor()
  report('The longest task while all talks are named', await longestTask(page), ['a frame', 16.7], 100)

  const switches = { Long: [] as number[], Short: [] as number[] }
  // Going back to the short talk first makes the switch to a long one start from the same place in
  // each run. Each run opens another long talk, talks 0 to 6, so none is timed after it has been
  // opened before; `RUNS` must not exceed `TALKS`.
  for (let run = 0; run < RUNS; run++) {
    switches.Short.push(await timeSwitch(page, 'Short talk', 'The end of the short talk.'))
    switches.Long.push(await timeSwitch(page, `Question 0 of talk ${run}`, `The end of talk ${run}.`))
  }
  report('A talk of 1,000 messages is open', median(switches.Long), ['one of 2', median(switches.Short)], 200)
  // Covers the switches to the short talk too, as the array was last emptied before the loop. A
  // result of 0 means that no task reached 50 ms.
  report('  its longest task', await longestTask(page), ['a frame', 16.7], 100)

  // The numbers make it possible to tell whether the end arrived: the last word is w2999. Words 0,
  // 60, 120 and so on close a paragraph, the others are followed by a space.
  const words = Array.from({ length: ANSWER_WORDS }, (_, index) => `w${index}${index % 60 ? ' ' : '\n\n'}`)
  await page.getByRole('textbox').fill(words.join(''))
  await page.keyboard.press('Enter')
  await page.locator('.answer[aria-busy=true]').waitFor()
  // Throws away the tasks of filling in and sending the question, so that the growing answer is
  // measured alone.
  await longestTask(page)
  // Half the time that the words take at the set pace, 3,000 × 5 ms / 2 = 7.5 s, passes without a
  // single look at the page.
  await sleep((ANSWER_WORDS * WORD_MS) / 2)
  // Looking for the answer costs the page time, so it is done only once a second.
  while (await page.evaluate(() => document.querySelector('.answer[aria-busy=true]') !== null))
    await sleep(1000)
  report('The longest task while an answer grows', await longestTask(page), ['a frame', 16.7], 50)
  const isWhole = (await page.locator('.answer').last().textContent())?.includes(`w${ANSWER_WORDS - 1}`)
  console.log(isWhole ? '  and nothing of it is lost' : '  and its end is LOST')
  if (!isWhole) process.exitCode = 1
}

function writeTalks(folder: string): void {
  mkdirSync(folder, { recursive: true })
  const now = Date.now()
  // Writes one talk as a file with a message per line and returns its entry for the index. The
  // times start 1e8 ms, about 28 hours, ago and rise by 1 ms, so they keep the order of the
  // messages.
  const write = (name: string, messages: object[]) => {
    const lines = messages.map((message, place) =>
      JSON.stringify({ type: 'message', message: { ...message, timestamp: now - 1e8 + place } }),
    )
    writeFileSync(join(folder, `${name}.jsonl`), lines.join('\n'))
    return [`agent:main:${name}`, { sessionId: name, updatedAt: now }]
  }
  const talks = Array.from({ length: TALKS }, (_, talk) =>
    write(
      `talk-${talk}`,
      Array.from({ length: MESSAGES }, (_message, place) => {
        // Each talk ends with a text of its own, by which `timeSwitch` recognises that this talk
        // and not the previous one is shown.
        if (place === MESSAGES - 1) return { role: 'assistant', content: `The end of talk ${talk}.` }
        return place % 2
          ? { role: 'assistant', content: [{ type: 'text', text: `${place}: ${ANSWER}` }] }
          : { role: 'user', content: `Question ${place} of talk ${talk}` }
      }),
    ),
  )
  const short = [
    { role: 'user', content: 'Short talk' },
    { role: 'assistant', content: 'The end of the short talk.' },
  ]
  // The index joins the entries returned by `write`; their `sessionId` equals the file's name
  // without its ending.
  const index = Object.fromEntries([...talks, write('short', short)]) as object
  writeFileSync(join(folder, 'sessions.json'), JSON.stringify(index))
}

const timeSwitch = (page: Page, name: string, end: string): Promise<number> =>
  page.evaluate(
    async ([wanted, last]) => {
      // The rows are looked up before the clock starts, so the search through the list isn't part
      // of the time.
      const titles = [...document.querySelectorAll<HTMLElement>('.session .row-title')]
      const start = performance.now()
      titles.find(({ title }) => title === wanted)?.click()
      while (!document.querySelector('.message:last-child .answer')?.textContent.includes(last))
        await new Promise(resolve => requestAnimationFrame(resolve))
      // The text is in the document now, but a frame callback runs before its frame is painted.
      // Waiting for one more lets the frame with the text go out first.
      await new Promise(resolve => requestAnimationFrame(resolve))
      return performance.now() - start
    },
    [name, end] as const,
  )

/** Notes how many milliseconds each task of the page takes. The browser reports only tasks of 50 ms and more. */
const watchTasks = (page: Page) =>
  page.evaluate(() => {
    const tasks: number[] = []
    // Later calls of `evaluate` share nothing with this one but the page's globals, so the array
    // is kept there. Loading the page anew would lose it.
    Object.assign(window, { tasks })
    new PerformanceObserver(list => tasks.push(...list.getEntries().map(({ duration }) => duration))).observe(
      {
        type: 'longtask',
      },
    )
  })

/** The longest task since the last call. */
const longestTask = (page: Page): Promise<number> =>
  page.evaluate(() => Math.max(0, ...(window as unknown as { tasks: number[] }).tasks.splice(0)))
