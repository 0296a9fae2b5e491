import { dialog } from 'electron'
import { resolveSupportedLanguage } from '#contract/language'
import { MAIN_CRASH_LOG } from '../core/crash-log'
import { logger } from '../core/logger'
import { PORTS } from '../core/ports'
import { getSettingsFailure, getSystemLocale, getUiLanguage } from '../core/settings'
import { hasOwnFile } from '../core/shared-folder'
import { SERVICE_TEXTS, type ServiceTexts } from '../texts/service-texts'

type Trouble = 'portTaken' | 'pageMissing'
type RecordedTrouble = 'startFailed' | 'crashed'

/** Shows an error in a box of the system, for when no page can show it. */
export function showErrorBox(trouble: Trouble, details: string): void {
  const text = spokenTexts()[trouble].replace('{{address}}', `127.0.0.1:${PORTS.PENDRIX_HOST_API}`)
  dialog.showErrorBox('Kelvane', text + details)
}

/** As `showErrorBox`, for an error that is in the crash log. The log isn't named if the file is another user's. */
export function showRecordedError(trouble: RecordedTrouble, message: string): void {
  const { what, whereRecorded } = spokenTexts()[trouble]
  const record = hasOwnFile(MAIN_CRASH_LOG) ? whereRecorded + MAIN_CRASH_LOG : ''
  dialog.showErrorBox('Kelvane', `${what}${record}\n\n${message}`)
}

/** Tells the user if the settings couldn't be read. The application goes on meanwhile. */
export function tellUnreadSettings(): void {
  const failure = getSettingsFailure()
  if (!failure) return
  logger.error('The default settings hold:', failure)
  const { settingsUnread: message } = spokenTexts()
  void dialog.showMessageBox({ type: 'warning', title: 'Kelvane', message, detail: failure.message })
}

function spokenTexts(): ServiceTexts['errorBox'] {
  try {
    return SERVICE_TEXTS[getUiLanguage()].errorBox
  } catch {
    // The settings can't be read, so the system's language has to do.
    return SERVICE_TEXTS[resolveSupportedLanguage(getSystemLocale())].errorBox
  }
}
