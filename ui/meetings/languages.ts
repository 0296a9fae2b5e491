/*
 * Holds the languages of meetings and answers questions about them. One ordered table yields the
 * speech recognition options, numbered by position, and a shorter list of codes picks the meeting
 * options out of these. Pickers get their labels from here, built of the native name and the name
 * in the UI's language. Tags from outside are cut to their first part before they are compared
 * with the lists.
 */
import type { TFunction } from 'i18next'
import { isolate } from '../base/i18n/isolate'

export interface MeetingLanguage {
  code: string
  nativeName: string
}

export interface AsrLanguage extends MeetingLanguage {
  /** The cloud's number of the language. */
  lanId: number
}

/** In the cloud's order: a language's place in this list is its `lanId`. */
const ASR_LANGUAGES: [code: string, nativeName: string][] = [
  ['zh', '中文'],
  ['en', 'English'],
  ['ja', '日本語'],
  ['ko', '한국어'],
  ['yue', '中文'],
  ['ru', 'Русский'],
  ['ar', 'العربية'],
  ['es', 'Español'],
  ['it', 'Italiano'],
  ['vi', 'Tiếng Việt'],
  ['fr', 'Français'],
  ['de', 'Deutsch'],
  ['pt', 'Português'],
  ['tr', 'Türkçe'],
  ['pl', 'Polski'],
  ['ca', 'Català'],
  ['nl', 'Nederlands'],
  ['sv', 'Svenska'],
  ['id', 'Bahasa Indonesia'],
  ['hi', 'हिन्दी'],
  ['fi', 'Suomi'],
  ['he', 'עברית'],
  ['uk', 'Українська'],
  ['el', 'Ελληνικά'],
  ['ms', 'Bahasa Melayu'],
  ['cs', 'Čeština'],
  ['ro', 'Română'],
  ['da', 'Dansk'],
  ['hu', 'Magyar'],
  ['ta', 'தமிழ்'],
  ['no', 'Norsk'],
  ['th', 'ไทย'],
  ['ur', 'اردو'],
  ['hr', 'Hrvatski'],
  ['bg', 'Български'],
  ['lt', 'Lietuvių'],
  ['la', 'Latina'],
  ['mi', 'Māori'],
  ['ml', 'മലയാളം'],
  ['cy', 'Cymraeg'],
  ['sk', 'Slovenčina'],
  ['te', 'తెలుగు'],
  ['fa', 'فارسی'],
  ['lv', 'Latviešu'],
  ['bn', 'বাংলা'],
  ['sr', 'Српски'],
  ['az', 'Azərbaycan'],
  ['sl', 'Slovenščina'],
  ['kn', 'ಕನ್ನಡ'],
  ['et', 'Eesti'],
  ['mk', 'Македонски'],
  ['br', 'Brezhoneg'],
  ['eu', 'Euskara'],
  ['is', 'Íslenska'],
  ['hy', 'Հայերեն'],
  ['ne', 'नेपाली'],
  ['mn', 'Монгол'],
  ['bs', 'Bosanski'],
  ['kk', 'Қазақша'],
  ['sq', 'Shqip'],
  ['sw', 'Kiswahili'],
  ['gl', 'Galego'],
  ['mr', 'मराठी'],
  ['pa', 'ਪੰਜਾਬੀ'],
  ['si', 'සිංහල'],
  ['km', 'ភាសាខ្មែរ'],
  ['sn', 'chiShona'],
  ['yo', 'Yorùbá'],
  ['so', 'Soomaali'],
  ['af', 'Afrikaans'],
  ['oc', 'Occitan'],
  ['ka', 'ქართული'],
  ['be', 'Беларуская'],
  ['tg', 'Тоҷикӣ'],
  ['sd', 'سنڌي'],
  ['gu', 'ગુજરાતી'],
  ['am', 'አማርኛ'],
  ['yi', 'ייִדיש'],
  ['lo', 'ລາວ'],
  ['uz', 'Oʻzbek'],
  ['fo', 'Føroyskt'],
  ['ht', 'Kreyòl ayisyen'],
  ['ps', 'پښتو'],
  ['tk', 'Türkmençe'],
  ['nn', 'Nynorsk'],
  ['mt', 'Malti'],
  ['sa', 'संस्कृतम्'],
  ['lb', 'Lëtzebuergesch'],
  ['my', 'မြန်မာဘာသာ'],
  ['bo', 'བོད་སྐད་'],
  ['tl', 'Tagalog'],
  ['mg', 'Malagasy'],
  ['as', 'অসমীয়া'],
  ['tt', 'Татарча'],
  ['haw', 'ʻŌlelo Hawaiʻi'],
  ['ln', 'Lingála'],
  ['ha', 'Hausa'],
  ['ba', 'Башҡортса'],
  ['jv', 'Basa Jawa'],
  ['su', 'Basa Sunda'],
]

/** What speech recognition understands. */
export const asrLanguageOptions: readonly AsrLanguage[] = ASR_LANGUAGES.map(([code, nativeName], lanId) => ({
  code,
  lanId,
  nativeName,
}))

/** What live translation and a meeting's own languages can be, as the pickers list them. */
const MEETING_CODES = ['zh', 'yue', 'en', 'ru', 'ar', 'es', 'it', 'vi', 'fr', 'de', 'pt', 'th', 'ja', 'ko']
/**
 * The order of the codes above is kept, and it also decides the default target language. A code
 * that the speech recognition list lacks would be dropped silently.
 */
export const meetingLanguageOptions: readonly MeetingLanguage[] = MEETING_CODES.flatMap(
  code => asrLanguageOptions.find(language => language.code === code) ?? [],
)

/**
 * Compares exactly: "zh" passes, "zh-TW" and "ZH" don't. Cut a full tag to its first part before
 * asking.
 */
export const isMeetingLanguage = (code: string): boolean => MEETING_CODES.includes(code)
export const isAsrLanguage = (code: string): boolean => asrLanguageOptions.some(known => known.code === code)

// The full-width brackets are part of the label in every UI language.
export const formatMeetingLanguageLabel = (t: TFunction, { code, nativeName }: MeetingLanguage): string =>
  `${isolate(nativeName)}（${t(`devices.languageParen.meeting.${code}`)}）`
/**
 * "zh" and "yue" share one native name, so only the part in brackets can tell them apart. The
 * texts are looked up under other keys than those of the meeting languages.
 */
export const formatAsrLanguageLabel = (t: TFunction, { code, nativeName }: MeetingLanguage): string =>
  `${isolate(nativeName)}（${t(`devices.languageParen.asr.${code}`)}）`

/**
 * The value is the language's code; whoever needs the `lanId` has to look it up by that code.
 */
export const audioLanguageChoices = (t: TFunction) =>
  asrLanguageOptions.map(language => ({ value: language.code, label: formatAsrLanguageLabel(t, language) }))
export const translationLanguageChoices = (t: TFunction) =>
  meetingLanguageOptions.map(language => ({
    value: language.code,
    label: formatMeetingLanguageLabel(t, language),
  }))

/** "zh" of "zh-Hant-TW". */
function primarySubtag(tag: string): string {
  const text = tag.toLowerCase().trim()
  // Splits at hyphens only, so "en_US" stays whole as "en_us" and is found in neither list. With
  // nothing before the first hyphen the whole text is answered, and an empty tag stays empty.
  return (text.split('-')[0] || text).trim()
}

/** The languages a new meeting starts with, which follow from the UI's language. */
export function defaultMeetingLanguages(uiLanguage: string): {
  sourceLang: string
  targetLang: string
  asrLangCode: string
} {
  const spoken = primarySubtag(uiLanguage)
  // Each fallback is decided by its own list. "pl" is no meeting language, so the source becomes
  // "zh" and the target the first other option, "yue", while speech recognition still gets "pl".
  const sourceLang = isMeetingLanguage(spoken) ? spoken : 'zh'
  return {
    sourceLang,
    targetLang: meetingLanguageOptions.find(({ code }) => code !== sourceLang)?.code ?? 'en',
    asrLangCode: isAsrLanguage(spoken) ? spoken : 'zh',
  }
}

/** The form in which the cloud takes the language of a summary. */
export function normalizeMeetingLanguageCode(tag: string): string {
  const code = primarySubtag(tag)
  // Checks only the form, not the lists: "pl-PL" gives "pl", and an unlisted code of two or three
  // letters passes, too. Anything else, such as an empty tag, becomes "zh".
  return /^[a-z]{2,3}$/.test(code) ? code : 'zh'
}

/** "" for a language that speech recognition doesn't know. */
export function normalizeAsrLanguageCode(tag: string): string {
  const code = primarySubtag(tag)
  return isAsrLanguage(code) ? code : ''
}
