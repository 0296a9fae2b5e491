/*
 * Assembles the English texts into one nested object, from which the namespace type and the
 * runtime list are both derived. Spreads come first, so a key named after them replaces an equal
 * one from `words`, `devices` or `meetings`. Code 7104, for instance, ends up at
 * `common.devices.ipc.httpBizError.7104`.
 */
import { agents } from './agents'
import { channels } from './channels'
import { chat } from './chat'
import { devices } from './common/devices'
import { errors } from './common/errors'
import { gateway } from './common/gateway'
import { languages } from './common/languages'
import { httpBizError, meetingWsBizError, recordWsBizError } from './common/meeting-service-errors'
import { meetings } from './common/meetings'
import { sidebar } from './common/sidebar'
import { updates } from './common/updates'
import { words } from './common/words'
import { workspace } from './common/workspace'
import { cron } from './cron'
import { dashboard } from './dashboard'
import { login } from './login'
import { mail } from './mail'
import { reasons } from './reasons'
import { settings } from './settings'
import { skills } from './skills'

/** Every English text, by namespace. The other languages follow the same paths. */
export const english = {
  common: {
    ...words,
    errors,
    sidebar,
    gateway,
    updates,
    devices: {
      ...devices,
      ipc: { ...meetings, httpBizError, meetingWsBizError, recordWsBizError },
      languageParen: languages,
    },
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

/**
 * Follows the top-level keys alone: `'chat'` fits, `'errors'` does not, since it sits inside
 * `common`.
 */
export type Namespace = keyof typeof english
/**
 * `Object.keys` is typed as `string[]`, hence the cast; the order is that of the literal, `common`
 * first.
 */
export const I18N_NAMESPACES = Object.keys(english) as Namespace[]
