/*
 * Supplies the Spanish `common` texts, with sidebar labels written here and the `languages` table
 * placed under `devices.languageParen`, checked against the English shape.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { languages } from './languages'

export const common: Translated<English['common']> = {
  sidebar: {
    meetingWorkspace: 'Hub de reuniones',
    meetingsContextMenuPin: 'Fijar arriba',
    noChatsYet: 'Aún no hay conversaciones',
    openClawPage: 'Página de OpenClaw',
    smartAssistant: 'Asistente inteligente',
    user: 'Usuario',
  },
  devices: { languageParen: languages },
}
