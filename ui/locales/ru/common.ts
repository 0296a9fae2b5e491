/*
 * Supplies the Russian `common` texts: four sidebar labels, plus the `languages` table under
 * `devices.languageParen`.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { languages } from './languages'

export const common: Translated<English['common']> = {
  sidebar: {
    cronTasks: 'Расписание',
    dashboard: 'Панель управления',
    meetingWorkspace: 'База встреч',
    navMeetings: 'Встречи',
  },
  devices: { languageParen: languages },
}
