import { expect, test } from 'vitest'
import { fakePage, operationReply, takeToasts } from '../../base/cloud/fake-page'
import { useAuthStore } from '../../base/cloud/auth-store'
import { switchUiLanguage } from '../../base/i18n/switch-language'
import type { LiveMeeting } from '../live-meeting-store'

test.each([
  { of: 'its user', ends: true },
  { of: 'the user before, which the cloud confirms late,', ends: false },
])('the deletion of $of ends a meeting: $ends', async ({ ends }) => {
  const { login, logout, deleteAccount } = useAuthStore.getState()
  let meeting: AbortSignal | undefined
  fakePage(({ body }) => {
    if (body?.includes('user/delete')) {
      if (!ends) {
        void logout({ skipServerLogout: true })
        login({ email: 'ben@kelvane.test', name: 'Ben' }, 'token-ben')
      }
      meeting = beginStart()
    }
    return operationReply({})
  })
  Object.assign(window, { addEventListener: () => undefined })
  const { beginStart, tellSession } = await import('./meeting-session')

  login({ email: 'ada@kelvane.test', name: 'Ada' }, 'token-ada')
  await deleteAccount({ code: '', emailTicket: '' })
  expect(meeting?.aborted).toBe(ends)
  tellSession({ is: 'userLeft' })
})

test('a start that fails says so in the place of "Creating meeting…"', async () => {
  fakePage()
  Object.assign(window, { addEventListener: () => undefined })
  const { beginStart, tellSession } = await import('./meeting-session')
  const start = beginStart()
  tellSession({ is: 'creationShown' })
  tellSession({ is: 'startFailed' })
  expect(start?.aborted).toBe(true)
  expect(takeToasts()).toEqual(['Failed to create meeting. Please try again later.'])
})

test.each([
  { sessionId: 'a', told: ['Meeting ended: Storage quota exceeded'] },
  { sessionId: '', told: [] },
])(
  'a full storage asks the user, and says whether a recording has ended: $told',
  async ({ sessionId, told }) => {
    fakePage()
    const { tellMeetingNotice } = await import('./meeting-notices')
    const { useMeetingQuestions } = await import('./meeting-questions')
    tellMeetingNotice('storageFull', { sessionId, title: 'Weekly' } as LiveMeeting, { code: 7001 })
    expect(useMeetingQuestions.getState().open).toBe('storageFull')
    expect(takeToasts()).toEqual(told)
  },
)

test('a warning that lasts follows the language of the pages until it is over', async () => {
  fakePage()
  const { tellMeetingState } = await import('./meeting-notices')
  tellMeetingState('cutOff', true)
  await switchUiLanguage('de')
  expect(takeToasts()).toEqual(['Die Netzwerkverbindung ist unterbrochen. Prüfe dein Netzwerk.'])
  tellMeetingState('cutOff', false)
  await switchUiLanguage('en')
  expect(takeToasts()).toEqual([])
})
