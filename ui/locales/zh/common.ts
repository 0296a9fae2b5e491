/*
 * Supplies the Chinese `common` texts, keyed like the English ones. Sidebar labels are written
 * here, and `devices.languageParen` takes the whole `languages` table from its own module.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { languages } from './languages'

export const common: Translated<English['common']> = {
  sidebar: {
    agents: 'Agents',
    connectDeviceDescription: 'Kelvane 需要连接专属的 AI Camera 才能使用',
    cronTasks: '定时任务',
    devices: '设备管理',
    generalSettings: '通用设置',
    meetingWorkspace: 'AI 智库',
    navDevicesBar: '设备',
    navMeetings: '会议',
    newChat: '新对话',
    skills: '技能',
    smartAssistant: '智能助手',
  },
  devices: { languageParen: languages },
}
