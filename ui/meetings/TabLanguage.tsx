/*
 * Draws a labelled language picker for the open meeting tab. The tab selects its texts and its
 * list of languages from `PICKERS`, and a pick goes back to the parent together with the tab. The
 * chosen value lives in the parent, not here.
 */
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { Picker } from '../base/components/Picker'
import type { MeetingTab } from './detail/detail-state'
import { audioLanguageChoices, translationLanguageChoices } from './languages'
import { usePageShown } from './use-page-shown'

/**
 * Shared by the summary and mind map tabs.
 */
const INTEL = {
  label: 'devices.ipc.meetingDetailIntelLangLabel',
  placeholder: 'devices.ipc.meetingDetailIntelLangSelectPlaceholder',
  languages: audioLanguageChoices,
}
const PICKERS: Record<MeetingTab, typeof INTEL> = {
  transcript: {
    label: 'devices.ipc.meetingDetailAudioLangLabel',
    placeholder: 'devices.ipc.meetingDetailAudioLangSelectPlaceholder',
    languages: audioLanguageChoices,
  },
  translation: {
    label: 'devices.ipc.translationLab',
    placeholder: 'devices.ipc.meetingDetailTranslationLangSelectPlaceholder',
    languages: translationLanguageChoices,
  },
  summary: INTEL,
  mindmap: INTEL,
}

/** Shows the language of the open tab's text and lets the user pick another. */
export function TabLanguage({
  tab,
  value,
  disabled,
  onPick,
}: {
  tab: MeetingTab
  value: string
  disabled?: boolean
  onPick: (tab: MeetingTab, code: string) => void
}) {
  const { t } = useTranslation()
  const { label, placeholder, languages } = PICKERS[tab]
  // Rebuilt only when the list function or the translator changes; tabs with the same function
  // keep the same options.
  const options = useMemo(() => languages(t), [languages, t])
  // Its open list would lie over the other page.
  if (!usePageShown()) return null
  // The picker's name drops a trailing colon, so "Language: " is named "Language".
  return (
    <div className="tab-language">
      {t(label)}
      <Picker
        label={t(label).replace(/[\s:：]+$/, '')}
        placeholder={t(placeholder)}
        options={options}
        value={value}
        disabled={disabled}
        onChange={code => onPick(tab, code)}
      />
    </div>
  )
}
