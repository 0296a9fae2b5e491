import type { English, Translated } from '../../translated'

/** Updates of the application. */
export const updates: Translated<English['updates']> = {
  title: 'Обновления',
  currentVersion: 'Текущая версия',
  autoCheck: 'Автопроверка обновлений',
  autoCheckDesc: 'Проверять обновления при запуске',
  autoDownload: 'Автообновление',
  autoDownloadDesc: 'Автоматически загружать и устанавливать обновления',
  status: {
    checking: 'Проверка обновлений…',
    available: 'Доступна новая версия {{version}}',
    downloaded: 'Версия {{version}} загружена',
    latest: 'Установлена последняя версия',
    failed: 'Не удалось проверить обновления',
    installFailed: 'Не удалось запустить установку. Повторите попытку.',
    downloading: 'Загрузка версии {{version}}',
    autoInstalling: 'Установка через {{seconds}} с',
  },
  action: {
    check: 'Проверить обновления',
    checking: 'Проверка…',
    download: 'Загрузить обновление',
    install: 'Установить',
    cancelAutoInstall: 'Отмена',
    retry: 'Повторить',
    openLog: 'Открыть журнал',
    downloading: 'Загрузка…',
  },
  log: 'Журнал: {{path}}',
  whatsNew: 'Что нового:',
  errorDetails: 'Подробности ошибки:',
  help: 'При включённом автообновлении новые версии загружаются и устанавливаются автоматически.',
}
