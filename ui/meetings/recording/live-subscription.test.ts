/*
 * Pins down the request for live lines as the language settings vary: a translation, spoken lines,
 * or none at all. The cases share one meeting and one user, so only those settings decide the
 * outcome.
 */
import { expect, test } from 'vitest'
import { liveSubscription } from './live-subscription'

const meeting = { sessionId: 'session-1', sourceLang: 'en' }

test.each([
  ['the chosen languages', { from: 'de', to: 'fr', spoken: 'en' }, { fromlan: 'de', tolan: 'fr' }],
  [
    'the spoken language where none is chosen',
    { from: '', to: 'fr', spoken: 'ja' },
    { fromlan: 'ja', tolan: 'fr' },
  ],
  ['nothing without a target', { from: 'de', to: '', spoken: 'en' }, undefined],
  ['nothing for a target that the cloud doesn’t know', { from: 'de', to: 'haw', spoken: 'en' }, undefined],
])('a translation is asked for with %s', (_choice, { from, to, spoken }, languages) => {
  const request = liveSubscription(
    {
      liveTranscriptMode: 'translation',
      liveTranscriptAudioLanId: spoken,
      liveTranslationSourceLang: from,
      liveTranslationTargetLang: to,
    },
    meeting,
    'user-1',
  )
  // Without expected languages the right side is undefined, so the case demands that no request is
  // made.
  expect(request).toEqual(
    languages && { action: 'subscribe_translation', sid: 'session-1', ...languages, userId: 'user-1' },
  )
})

test('speech in a language that can’t be translated is asked for as it is spoken', () => {
  // With no source chosen the spoken nl is tried; the meeting's en isn't consulted, since a spoken
  // language is set.
  const dutch = {
    liveTranscriptMode: 'translation',
    liveTranscriptAudioLanId: 'nl',
    liveTranslationSourceLang: '',
    liveTranslationTargetLang: 'fr',
  } as const
  expect(liveSubscription(dutch, meeting, 'user-1')).toMatchObject({
    action: 'subscribe_asr',
    language: 'nl',
  })
})
