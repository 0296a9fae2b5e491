import { strFromU8, unzipSync } from 'fflate'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { SUPPORTED_LANGUAGE_CODES } from '#contract/app-settings'
import { SAMPLE_ACCOUNT } from './accounts'
import { hasCyrillicFonts } from './documents/pdf-file'
import { readPdf } from './documents/read-pdf'
import { textsIn } from './languages/texts'
import { meetingNamed, newMeeting, type Meeting } from './meetings'
import { intelContent, transcriptText } from './meetings-texts'
import { startCloud, type Cloud } from './server'

const TOKEN = 'a-token'
let cloud: Cloud
beforeEach(async () => {
  cloud = await startCloud({ port: 0 })
  cloud.state.accounts.sessions.set(TOKEN, SAMPLE_ACCOUNT.email)
  cloud.state.meetings.jobMs = 30
})
afterEach(() => cloud.close())

const request = (path: string, { method = 'GET', body = {}, range = '' } = {}) =>
  fetch(`${cloud.url}/halvik-fennaro/api/${path}`, {
    method,
    headers: { access_token: TOKEN, ...(range && { range }) },
    ...(method !== 'GET' && { body: JSON.stringify(body) }),
  })

async function ask(path: string, options?: Parameters<typeof request>[1]) {
  const { code, data } = (await (await request(path, options)).json()) as { code: number; data: never }
  return code === 0 ? data : { code }
}

/** All messages of an event stream, until the cloud ends it. */
async function messages(path: string): Promise<{ code: number; data: Record<string, unknown> }[]> {
  const text = await (await request(path)).text()
  return [...text.matchAll(/^data: (.+)$/gm)].map(([, json = '']) => JSON.parse(json) as never)
}

test('what the user changes in the list stays changed', async () => {
  cloud.state.meetings.all.clear()
  const ids = ['2025-01-01 09:00', '2025-01-02 09:00', '2025-01-03 09:00'].map(createdAt => {
    const meeting = newMeeting({ owner: SAMPLE_ACCOUNT.email, name: createdAt, createdAt })
    cloud.state.meetings.all.set(meeting.id, meeting)
    return meeting.id
  })
  const [oldest, middle, newest] = ids
  await ask(`sessions/${oldest}/pin`, { method: 'POST' })
  await ask(`sessions/${middle}/metadata`, { method: 'PUT', body: { sessionName: ' Budget ' } })
  await ask(`sessions/${newest}`, { method: 'DELETE' })

  expect(await ask('sessions/my?page=0&pageSize=1')).toMatchObject({
    content: [{ sessionId: oldest, pinned: 1 }],
    hasNext: 1,
  })
  expect(await ask('sessions/my?page=1&pageSize=1')).toMatchObject({
    content: [{ sessionId: middle, sessionName: 'Budget' }],
    hasNext: 0,
  })
  expect(await ask(`sessions/${newest}`)).toEqual({ code: 3001 })
})

test('a finished translation has the language that was asked for', async () => {
  const { id } = meetingNamed(cloud.state.meetings, '冷库')
  await ask(`sessions/${id}/translation`, { method: 'POST', body: { fromLan: 'zh', toLan: 'en' } })
  await expect.poll(() => ask(`sessions/${id}/translation-status`)).toEqual({ status: 'COMPLETED' })
  const { translation } = (await ask(`sessions/${id}`)) as unknown as { translation: { fullText: string } }
  expect(JSON.parse(translation.fullText.split('\n')[2] ?? '')).toMatchObject({
    i: '1',
    text: '报警短信发出来了吗？',
    translatedText: 'Did the alarm message go out?',
  })
})

test('the old summary stays until the new one is there, and also when making the new one fails', async () => {
  cloud.state.meetings.jobMs = 500 // long enough to be seen at work
  const { id } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  const regenerate = () =>
    ask(`meeting-summary/${id}/regenerate?languageCode=en&target=summary`, { method: 'POST' })
  const stream = async () =>
    (await messages(`meeting-summary/${id}/stream?languageCode=en`)).map(({ data }) => [
      data.summaryStatus,
      String(data.summaryContent).slice(0, 9),
    ])
  await regenerate()
  expect(await stream()).toEqual([
    ['GENERATING', '# Summary'],
    ['COMPLETED', '# Summary'],
  ])
  cloud.state.meetings.failingJobs = 1
  await regenerate()
  expect((await stream()).at(-1)).toEqual(['FAILED', '# Summary'])
  expect(await messages(`meeting-summary/${id}/stream?languageCode=fr`)).toMatchObject([{ code: 6002 }])
})

test('a recording can be read in ranges, and has each line at the time that the transcript tells', async () => {
  const { id, lines, seconds } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  const total = 44 + seconds * 32_000
  const startOfLine = 44 + (lines[1]?.at ?? 0) * 32
  const loudness = async (from: number) => {
    const reply = await request(`recordings/${id}/download`, { range: `bytes=${from}-${from + 6399}` })
    expect(reply.headers.get('content-range')).toBe(`bytes ${from}-${from + 6399}/${total}`)
    return Math.max(...new Int16Array(await reply.arrayBuffer()))
  }
  expect(await loudness(startOfLine - 6400)).toBe(0)
  expect(await loudness(startOfLine + 3200)).toBeGreaterThan(1000)
  expect((await request(`recordings/${id}/download`, { range: `bytes=${total}-` })).status).toBe(416)
}, 30_000)

test('a download breaks off as ordered and goes on with the next request', async () => {
  const { id } = meetingNamed(cloud.state.meetings, 'Rotterdam')
  cloud.control.faults.push({ match: '/download', cutAfterBytes: 60 })
  const broken = await request(`recordings/${id}/download`)
  await expect(broken.arrayBuffer()).rejects.toThrow('terminated')
  cloud.control.faults.push({ match: '/download', contentRange: 'bytes 0-9/10' })
  const wrong = await request(`recordings/${id}/download`, { range: 'bytes=60-69' })
  expect(wrong.headers.get('content-range')).toBe('bytes 0-9/10')
  cloud.control.faults.push({ match: '/download', code: 7103 })
  expect(await ask(`recordings/${id}/download`)).toEqual({ code: 7103 })
})

const download = async (id: string, format: string) =>
  new Uint8Array(await (await request(`meeting-summary/${id}/download?format=${format}`)).arrayBuffer())

async function readWord(id: string): Promise<string> {
  const files = unzipSync(await download(id, 'docx'))
  const paragraphs = strFromU8(files['word/document.xml'] ?? new Uint8Array()).split('</w:p>')
  return paragraphs.map(paragraph => paragraph.replaceAll(/<[^>]+>/g, '')).join('\n')
}

describe('an export holds the newest summary and the newest mind map, with their tables, in every script', () => {
  const contents = /Decisions.+below 15.+Ментальная карта.+Электрик/s

  async function drawRussianMap(): Promise<Meeting> {
    const meeting = meetingNamed(cloud.state.meetings, 'Rotterdam')
    meeting.name += ' ✓ 冷库 ก'
    await ask(`meeting-summary/${meeting.id}/regenerate?languageCode=ru&target=mindmap`, { method: 'POST' })
    await expect.poll(() => meeting.intel.get('ru')?.mindMap.status).toBe('COMPLETED')
    return meeting
  }

  test('as a Word file', async () => {
    const { id } = await drawRussianMap()
    expect(await readWord(id)).toMatch(contents)
  })

  test.skipIf(!hasCyrillicFonts())('as a PDF', async () => {
    const { id } = await drawRussianMap()
    expect((await readPdf(await download(id, 'pdf'))).join('\n')).toMatch(contents)
  })
})

/** The line that tells when a meeting was, where it isn't "2026-01-12 10:00". */
const TIMES: Record<string, string> = {
  zh: '会议时间：2026年1月12日周一 10:00',
  ja: '日時：2026年1月12日(月) 10:00',
}

test.each(SUPPORTED_LANGUAGE_CODES)('a new recording is summarised and exported in "%s"', async language => {
  // An earlier cloud has saved its lines in fewer languages.
  const lines = meetingNamed(cloud.state.meetings, 'Rotterdam').lines.map(line => ({
    ...line,
    text: { en: line.text.en ?? '' },
  }))
  const recorded = { owner: SAMPLE_ACCOUNT.email, createdAt: '2026-01-12 10:00', lines, seconds: 60 }
  const meeting = newMeeting({ ...recorded, name: '2026-01-12 10:00:07' })
  meeting.transcript = { status: 'COMPLETED', language, redone: 0 }
  cloud.state.meetings.all.set(meeting.id, meeting)

  expect(transcriptText(meeting)).not.toContain(`[${language}]`)
  const linesIn = (code: string) =>
    intelContent(meeting, 'summary', code)
      .split('\n')
      .filter(line => /\p{L}/u.test(line))
  const [title = '', ...others] = linesIn(language)
  const time = TIMES[language] ?? '2026-01-12 10:00'
  const document = await readWord(meeting.id)
  expect(document.startsWith(`${title.replace('# ', '')}\n${time}\n`)).toBe(true)
  expect(document.split(/2026[-年]0?1[-月]12/)).toHaveLength(2)
  const english = language === 'en' ? [] : linesIn('en')
  expect(others.filter(line => english.includes(line))).toEqual([])

  meeting.name = 'Budget'
  const renamed = await readWord(meeting.id)
  expect(renamed.startsWith(`Budget\n${time}\n`)).toBe(true)
  expect(renamed).not.toContain(title.replace('# ', ''))
  const { mindMap } = textsIn(language).summary
  expect(renamed).toContain(mindMap)
  meeting.lines = lines.slice(0, 1) // too little for a map
  expect(await readWord(meeting.id)).not.toContain(mindMap)
})
