import { expect, test, vi } from 'vitest'
import { fakePage } from '../../base/cloud/fake-page'
import { carryOutHudAction } from '../hud/hud-actions'
import { speakLanguage } from '../live/live-languages'
import { openLiveTab, pickLiveLanguage } from '../live/live-tabs'
import { useLiveMeetingStore, type LiveMeeting } from '../live-meeting-store'
import { LiveLinesConnection } from './live-lines-connection'

const nothing = () => undefined

test('a translation into the spoken language begins with its button or in the floating window, and goes on after that', () => {
  fakePage()
  vi.useFakeTimers()
  const asked: string[] = []
  let socket = new EventTarget()
  vi.stubGlobal('WebSocket', function () {
    const send = (request: string) => asked.push((JSON.parse(request) as { action: string }).action)
    return (socket = Object.assign(new EventTarget(), { OPEN: 1, readyState: 1, send, close: nothing }))
  })
  const meeting = { sessionId: 's', deviceSn: 'k', sourceLang: 'de' } as LiveMeeting
  const store = useLiveMeetingStore.getState()
  store.setLiveMeeting(meeting)
  speakLanguage('de')
  const lines = new LiveLinesConnection(meeting, { onLine: nothing, onOver: nothing })
  const open = () => {
    vi.runAllTimers()
    socket.dispatchEvent(new Event('open'))
    socket.dispatchEvent(new MessageEvent('message', { data: '{"type":"connected"}' }))
  }
  const openTab = (tab: 'transcript' | 'translation') => {
    openLiveTab(tab)
    lines.subscribe()
  }
  open()
  openTab('translation')
  pickLiveLanguage('translation', 'de')
  carryOutHudAction({ name: 'expand' })
  lines.reopen()
  open()
  expect(asked.splice(0)).toEqual(['subscribe_asr', 'subscribe_asr'])

  store.setSkipSameLangTranslationSubscribeOnce(false) // as the button does
  lines.resubscribe()
  openTab('transcript')
  openTab('translation')
  expect(asked.splice(0)).toEqual(['subscribe_translation', 'subscribe_asr', 'subscribe_translation'])

  pickLiveLanguage('transcript', 'de')
  openTab('transcript')
  openTab('translation')
  expect(asked.splice(0)).toEqual(['subscribe_asr'])
  carryOutHudAction({ name: 'translationTarget', code: 'de' })
  lines.subscribe()
  expect(asked).toEqual(['subscribe_translation'])
})
