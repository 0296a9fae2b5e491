/*
 * Supplies the German `common` texts: sidebar labels written out here, and the separate
 * `languages` table hung in under `devices.languageParen`. The type ties the keys to the English
 * ones.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { languages } from './languages'

export const common: Translated<English['common']> = {
  sidebar: {
    agents: 'Agenten',
    channels: 'Kanäle',
    checkUpdates: 'Auf Updates prüfen',
    cronTasks: 'Geplante Aufgaben',
    meetingWorkspace: 'Meeting-Hub',
    models: 'Modelle',
    navMeetings: 'Besprechungen',
    skills: 'Skills',
    smartAssistant: 'Smart Assistant',
  },
  devices: { languageParen: languages },
}
