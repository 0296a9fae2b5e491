import type { TFunction } from 'i18next'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { Picker } from '../../shell/components/Picker'
import { isIntelTab, type MeetingTab } from '../detail/detail-state'
import { meetingDetailActions } from '../detail/meeting-detail-store'
import type { MeetingDetail } from '../detail/use-meeting-detail'
import {
  asrLanguageOptions,
  formatAsrLanguageLabel,
  formatMeetingLanguageLabel,
  meetingLanguageOptions,
} from '../languages'

const spoken = (t: TFunction) =>
  asrLanguageOptions.map(language => ({ value: language.code, label: formatAsrLanguageLabel(t, language) }))
const translated = (t: TFunction) =>
  meetingLanguageOptions.map(language => ({
    value: language.code,
    label: formatMeetingLanguageLabel(t, language),
  }))

const INTEL = {
  label: 'devices.ipc.meetingDetailIntelLangLabel',
  placeholder: 'devices.ipc.meetingDetailIntelLangSelectPlaceholder',
  languages: spoken,
}
const PICKERS: Record<MeetingTab, typeof INTEL> = {
  transcript: {
    label: 'devices.ipc.meetingDetailAudioLangLabel',
    placeholder: 'devices.ipc.meetingDetailAudioLangSelectPlaceholder',
    languages: spoken,
  },
  translation: {
    label: 'devices.ipc.translationLab',
    placeholder: 'devices.ipc.meetingDetailTranslationLangSelectPlaceholder',
    languages: translated,
  },
  summary: INTEL,
  mindmap: INTEL,
}

/** The language of the open tab's result. */
export function TabLanguage({ detail }: { detail: MeetingDetail }) {
  const { t } = useTranslation()
  const { tab } = detail
  const { label, placeholder, languages } = PICKERS[tab]
  const options = useMemo(() => languages(t), [languages, t])
  const { shown, value, disabled } = (isIntelTab(tab) ? detail.intel[tab] : detail[tab]).language
  if (!shown) return null
  return (
    <div className="tab-language">
      {t(label)}
      <Picker
        label={t(label).trim()}
        placeholder={t(placeholder)}
        options={options}
        value={value}
        disabled={disabled}
        onChange={code => meetingDetailActions.pickLanguage(tab, code)}
      />
    </div>
  )
}
