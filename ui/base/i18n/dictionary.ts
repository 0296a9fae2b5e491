import * as englishTexts from './en'
import type { English, Translated } from './translated'

/** Each language has the same files, so that the compiler names one that lacks a file. */
type Texts = { [Name in keyof English]: Translated<English[Name]> }

/** Puts a language's texts where pages ask for them: `gateway` as `common:gateway`, for instance. */
export function arrange(texts: Texts) {
  const { words, errors, sidebar, gateway, updates, devices, meetings, languages, workspace } = texts
  const { httpBizError, meetingWsBizError, recordWsBizError } = texts
  const { settings, dashboard, chat, channels, agents, skills, cron, login, mail, reasons } = texts
  const ipc = { ...meetings, httpBizError, meetingWsBizError, recordWsBizError }
  return {
    common: {
      ...words,
      errors,
      sidebar,
      gateway,
      updates,
      devices: { ...devices, ipc, languageParen: languages },
      meetingWorkspace: workspace,
    },
    settings,
    dashboard,
    chat,
    channels,
    agents,
    skills,
    cron,
    login,
    mail,
    reasons,
  }
}

export type Dictionary = ReturnType<typeof arrange>
export type Namespace = keyof Dictionary

export const english = arrange(englishTexts)
export const I18N_NAMESPACES = Object.keys(english) as Namespace[]
