import { expect, test } from 'vitest'
import { newMeetingForm, problemOf, toMeeting, withSourceLanguage } from './new-meeting-form'

const microphones = [{ kind: 'audioinput', deviceId: 'usb', label: ' Kit ', groupId: 'g' } as const]

test('a target language never equals the spoken one', () => {
  const form = withSourceLanguage({ ...newMeetingForm('realtime', 'en'), targetLang: 'yue' }, 'yue')
  expect(form).toMatchObject({ sourceLang: 'yue', targetLang: 'zh' })
})

test('what is set up becomes the meeting', () => {
  const form = { ...newMeetingForm('transcribe_only', 'en'), title: ' Weekly ', asrLangCode: 'pl' }
  expect(toMeeting({ ...form, micId: 'usb' }, microphones)).toMatchObject({
    title: 'Weekly',
    sourceLang: 'pl',
    micLabel: 'Kit',
    micGroupId: 'g',
  })
  expect(toMeeting(form, microphones)).toMatchObject({ micId: '', micLabel: undefined })
})

test.each([
  [' ', microphones, 'devices.ipc.meetingNameRequired'],
  ['Weekly', [], 'devices.ipc.micRequired'],
  ['Weekly', microphones, undefined],
])('the name %j with %j', (title, found, problem) =>
  expect(problemOf({ ...newMeetingForm('realtime', 'en'), title }, [...found])).toBe(problem),
)
