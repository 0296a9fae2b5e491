import type { English, Translated } from '../translated'
import { agents } from './agents'
import { channels } from './channels'
import { chat } from './chat'
import { common } from './common'
import { cron } from './cron'
import { dashboard } from './dashboard'
import { login } from './login'
import { mail } from './mail'
import { reasons } from './reasons'
import { settings } from './settings'
import { skills } from './skills'

const dictionary: Translated<English> = {
  agents,
  channels,
  chat,
  common,
  cron,
  dashboard,
  login,
  mail,
  reasons,
  settings,
  skills,
}

export default dictionary
