import { expect, test } from './application'
import { ownKit, section, startMeeting, startSignedIn } from './people'

const reply = (data: unknown) => JSON.stringify({ code: 0, data })
const operationReply = (payload: unknown) =>
  JSON.stringify({ status: 0, message: '', data: { resources: [{ payload }] } })

test('malformed records, from the cloud or from the last start, keep no page from opening', async ({
  application,
  cloud,
}) => {
  ownKit(cloud)
  const odd = {
    sessionId: 7,
    sessionName: { en: 'Odd' },
    createdAt: 1_744_095_600_000,
    status: 3,
    pinTime: {},
  }
  const detail = { ...odd, asr: { processStatus: 'COMPLETED', fullText: '{"s":"x","i":{},"text":["Hi"]}' } }
  const kit = { deviceId: 'KV-7', deviceName: { en: 'Room Oslo' }, deviceImage: 7, status: 'fine' }
  const always = { times: 100 }
  cloud.control.faults.push(
    { ...always, match: 'sessions/my', body: reply({ content: [odd, null, 'x'], hasNext: 'no' }) },
    { ...always, match: 'api/sessions/7', body: reply(detail) },
    { ...always, match: 'recordings/session/7', body: reply({ id: 1 }) },
    { ...always, match: 'device/list', body: operationReply({ list: [kit, 5] }) },
    { ...always, match: 'user/info', body: operationReply({ email: 5, username: ['Mira'], userId: 42 }) },
  )
  const page = await startSignedIn(application)
  await expect(page.locator('.device')).toHaveCount(1)
  await section(page, 'Meetings').click()
  await expect(page.locator('.row')).toContainText('2025')
  await expect(page.locator('.line')).toHaveCount(1)

  const kept = { meetings: [{ id: 'a', title: {}, transcript: [{ id: 1, text: {} }], date: 5 }, 7] }
  await page.evaluate(
    state => localStorage.setItem('ternwick-meetings', JSON.stringify({ state, version: 0 })),
    {
      ...kept,
      activeMeeting: { id: 'a', title: {}, translation: 5 },
      cacheUserId: 42,
      intelCacheBySessionId: 1,
    },
  )
  await page.reload()
  await section(page, 'Meetings').click()
  await expect(page.locator('.row').first()).toBeVisible()
  await expect(page.getByText('Something went wrong')).toHaveCount(0)
})

test('a page that fails takes neither the others nor a recording with it', async ({ application, cloud }) => {
  const page = await startMeeting(application, cloud)
  const frames = () => [...cloud.state.live.values()][0]?.meeting.sound?.frames.length ?? 0
  await expect.poll(frames).toBeGreaterThan(0)
  await page.evaluate(() => Object.assign(window, { Audio: undefined }))
  await page.locator('.row').filter({ hasText: 'Rotterdam' }).click()
  await expect(page.getByText('Failed to load')).toBeVisible()
  const heard = frames()
  await expect.poll(frames).toBeGreaterThan(heard + 100)
  await section(page, 'Devices').click()
  await expect(page.locator('.device')).toBeVisible()
})
