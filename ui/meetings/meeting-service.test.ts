/*
 * Calls the meeting service against a faked cloud and checks the edges of its requests and
 * answers: ids are escaped into one path segment, odd replies become errors, and a download counts
 * as a document by its first bytes. `fakePage` sets what the cloud answers before the service is
 * called, and also records the requests.
 */
import { expect, test } from 'vitest'
import { fakePage } from '../base/cloud/fake-page'
import { meetingService } from './meeting-service'

test('an id can’t lead a request to another path', async () => {
  const page = fakePage(() => ({ body: { code: 0, data: {} } }))
  await meetingService.queryMeetingDetail('../a?b')
  await meetingService.generateMeetingSummary('a', 'en', 'mindmap')
  expect(page.requests.map(({ url }) => url.split('/halvik-fennaro/api/')[1])).toEqual([
    'sessions/..%2Fa%3Fb',
    'meeting-summary/a/generate?languageCode=en&target=mindmap',
  ])
})

test('a code that comes as text is understood', async () => {
  fakePage(() => ({ status: 404, body: { code: '3001' } }))
  await expect(meetingService.getTranslationStatus('a')).rejects.toMatchObject({ bizCode: 3001 })
})

test.each([{}, { list: [] }, null])(
  '%o in the place of the recordings doesn’t say that there are none',
  async data => {
    fakePage(() => ({ body: { code: 0, data } }))
    await expect(meetingService.queryMeetingAudioList('a')).rejects.toThrow('Request failed')
  },
)

test('only a document is taken for one, whatever comes in its place', async () => {
  const page = fakePage()
  const download = () => meetingService.downloadMeetingSummaryAndMindMap('a', 'docx')
  for (const odd of ['<!DOCTYPE html><title>Busy</title>', '{"status":"busy"}']) {
    page.cloud = () => ({ body: odd })
    await expect(download()).rejects.toThrow('Request failed')
  }
  // Both begin with what the service looks for: `PK` opens a zip archive, which a docx is, and
  // `%PDF` opens a PDF.
  for (const document of ['PK\u0003\u0004', '%PDF-1.7']) {
    page.cloud = () => ({ body: document })
    expect(await (await download()).text()).toBe(document)
  }
})
