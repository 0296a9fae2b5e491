/*
 * Checks the languages a meeting starts with for four UI tags, and that the list's order and
 * labels are complete.
 */
import { expect, test } from 'vitest'
import '../base/cloud/fake-page'
import { getTranslator } from '../base/i18n/i18n'
import { asrLanguageOptions, defaultMeetingLanguages, formatAsrLanguageLabel } from './languages'

test.each([
  ['en-US', 'en', 'zh', 'en'],
  ['zh-TW', 'zh', 'yue', 'zh'],
  ['pl', 'zh', 'yue', 'pl'],
  ['', 'zh', 'yue', 'zh'],
])('a UI in "%s" begins a meeting in %s, translated to %s, heard as %s', (tag, sourceLang, targetLang, asr) =>
  expect(defaultMeetingLanguages(tag)).toEqual({ sourceLang, targetLang, asrLangCode: asr }),
)

test('every language has its number and its name', () => {
  expect([asrLanguageOptions[31]?.code, asrLanguageOptions[99]?.code]).toEqual(['th', 'su'])
  // i18next answers the key itself when a text is missing, so a label with "devices." in it
  // betrays a language without a translated name.
  for (const language of asrLanguageOptions)
    expect(formatAsrLanguageLabel(getTranslator(), language)).not.toContain('devices.')
})
