/*
 * Supplies the Japanese `common` texts, joining sidebar labels with the `languages` table under
 * `devices.languageParen`.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { languages } from './languages'

export const common: Translated<English['common']> = {
  sidebar: {
    agents: 'Agents',
    cronTasks: '定期タスク',
    devices: 'デバイス管理',
    meetingWorkspace: '会議ナレッジ',
    skills: 'スキル',
    smartAssistant: 'AIアシスタント',
  },
  devices: { languageParen: languages },
}
