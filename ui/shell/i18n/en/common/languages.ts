/** English names of the languages that meetings (`meeting`) and speech recognition (`asr`) know, by their codes. */
export const languages = {
  meeting: {
    zh: 'Mandarin Chinese',
    yue: 'Cantonese',
    en: 'English',
    ru: 'Russian',
    ar: 'Arabic',
    es: 'Spanish',
    it: 'Italian',
    vi: 'Vietnamese',
    fr: 'French',
    de: 'German',
    pt: 'Portuguese',
    th: 'Thai',
    ja: 'Japanese',
    ko: 'Korean',
  },
}
