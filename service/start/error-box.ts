import { dialog } from 'electron'
import type { LanguageCode } from '#contract/app-settings'
import { resolveSupportedLanguage } from '#contract/language'
import { MAIN_CRASH_LOG } from '../core/crash-log'
import { PORTS } from '../core/ports'
import { getSystemLocale, getUiLanguage } from '../core/settings'
import { hasOwnFile } from '../core/shared-folder'

type Trouble = 'portTaken' | 'pageMissing'
type RecordedTrouble = 'startFailed' | 'crashed'
type RecordedText = [what: string, whereRecorded: string]

const SERVICE = `127.0.0.1:${PORTS.PENDRIX_HOST_API}`

/** After each text comes the error's message, and after the second part of a pair the path of the crash log. */
const ERROR_TEXTS: Record<LanguageCode, Record<Trouble, string> & Record<RecordedTrouble, RecordedText>> = {
  en: {
    portTaken: `The application’s local service could not start (${SERVICE}). The application will close.\n\nMost often it is running already, or another program uses the port.\n\nError: `,
    startFailed: ['The application could not start completely.', '\n\nRecorded in:\n'],
    crashed: ['An unexpected error occurred.', ' It was recorded in:\n'],
    pageMissing: 'The window could not be loaded.\n',
  },
  zh: {
    portTaken: `本机 Host API 服务启动失败（${SERVICE}）。应用将退出。\n\n常见原因：已有另一实例在运行，或端口被其它程序占用。\n\n错误：`,
    startFailed: ['应用启动失败（界面未完全初始化）。', '\n\n已记录：\n'],
    crashed: ['主进程未捕获异常', '，已写入日志：\n'],
    pageMissing: '无法加载界面。\n',
  },
  ja: {
    portTaken: `アプリのローカルサービスを起動できませんでした（${SERVICE}）。アプリを終了します。\n\nアプリがすでに起動しているか、ほかのプログラムがこのポートを使用しています。\n\nエラー：`,
    startFailed: ['アプリを正常に起動できませんでした。', '\n\n記録先：\n'],
    crashed: ['予期しないエラーが発生しました。', '記録先：\n'],
    pageMissing: '画面を読み込めませんでした。\n',
  },
  ru: {
    portTaken: `Не удалось запустить локальную службу приложения (${SERVICE}). Приложение будет закрыто.\n\nСкорее всего, оно уже запущено или порт занят другой программой.\n\nОшибка: `,
    startFailed: ['Приложение запустилось не полностью.', '\n\nПодробности записаны в файл:\n'],
    crashed: ['Произошла непредвиденная ошибка.', ' Подробности записаны в файл:\n'],
    pageMissing: 'Не удалось загрузить окно приложения.\n',
  },
  es: {
    portTaken: `No se pudo iniciar el servicio local de la aplicación (${SERVICE}). La aplicación se cerrará.\n\nLo más probable es que ya esté abierta o que otro programa use el puerto.\n\nError: `,
    startFailed: ['La aplicación no se pudo iniciar por completo.', '\n\nLos detalles están en:\n'],
    crashed: ['Se produjo un error inesperado.', ' Los detalles están en:\n'],
    pageMissing: 'No se pudo cargar la ventana.\n',
  },
  de: {
    portTaken: `Der lokale Dienst der App konnte nicht starten (${SERVICE}). Die App wird beendet.\n\nMeist läuft sie schon, oder ein anderes Programm belegt den Port.\n\nFehler: `,
    startFailed: ['Die App konnte nicht vollständig starten.', '\n\nProtokolliert in:\n'],
    crashed: ['Ein unerwarteter Fehler ist aufgetreten.', ' Protokolliert in:\n'],
    pageMissing: 'Das Fenster konnte nicht geladen werden.\n',
  },
  fr: {
    portTaken: `Le service local de l’application n’a pas pu démarrer (${SERVICE}). L’application va se fermer.\n\nLe plus souvent, elle est déjà ouverte ou un autre programme utilise ce port.\n\nErreur : `,
    startFailed: ['L’application n’a pas pu démarrer complètement.', '\n\nDétails enregistrés dans :\n'],
    crashed: ['Une erreur inattendue s’est produite.', ' Détails enregistrés dans :\n'],
    pageMissing: 'La fenêtre n’a pas pu être chargée.\n',
  },
}

/** Shows an error in a box of the system, for when no page can show it. */
export function showErrorBox(trouble: Trouble, details: string): void {
  dialog.showErrorBox('Kelvane', ERROR_TEXTS[spokenLanguage()][trouble] + details)
}

/** As `showErrorBox`, for an error that is in the crash log. The log isn't named if the file is another user's. */
export function showRecordedError(trouble: RecordedTrouble, message: string): void {
  const [what, whereRecorded] = ERROR_TEXTS[spokenLanguage()][trouble]
  const record = hasOwnFile(MAIN_CRASH_LOG) ? whereRecorded + MAIN_CRASH_LOG : ''
  dialog.showErrorBox('Kelvane', `${what}${record}\n\n${message}`)
}

function spokenLanguage(): LanguageCode {
  try {
    return getUiLanguage()
  } catch {
    // The settings can't be read, so the system's language has to do.
    return resolveSupportedLanguage(getSystemLocale())
  }
}
