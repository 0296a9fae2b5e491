/*
 * Supplies the French `common` texts: the sidebar wording is written here, while
 * `devices.languageParen` reuses the neighbouring `languages` table. A text with an apostrophe
 * takes double quotes.
 */
import type { English, Translated } from '../../shell/i18n/translated'
import { languages } from './languages'

export const common: Translated<English['common']> = {
  sidebar: {
    bindDeviceFirst: "Veuillez d'abord lier un appareil",
    channels: 'Canaux',
    connectDeviceDescription: 'Kelvane nécessite une AI Camera dédiée pour fonctionner',
    cronTasks: 'Tâches planifiées',
    meetingWorkspace: 'Base réunions',
    models: 'Modèles',
    navLoginBar: 'Se connecter',
    newChat: 'Nouveau chat',
    skills: 'Compétences',
    smartAssistant: 'Assistant intelligent',
  },
  devices: { languageParen: languages },
}
