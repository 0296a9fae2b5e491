import type { English, Translated } from '../../translated'

/** Updates of the application. */
export const updates: Translated<English['updates']> = {
  title: 'Updates',
  currentVersion: 'Aktuelle Version',
  autoCheck: 'Automatisch auf Updates prüfen',
  autoCheckDesc: 'Prüft bei jedem Start, ob es ein Update gibt',
  autoDownload: 'Automatisch aktualisieren',
  autoDownloadDesc: 'Lädt Updates automatisch herunter und installiert sie',
  status: {
    checking: 'Prüfe auf Updates...',
    available: 'Neue Version {{version}} verfügbar',
    downloaded: 'Version {{version}} heruntergeladen',
    latest: 'Auf dem neuesten Stand',
    failed: 'Die Suche nach Updates ist fehlgeschlagen',
    installFailed: 'Das Installationsprogramm konnte nicht gestartet werden. Versuche es erneut.',
    downloading: 'Version {{version}} wird heruntergeladen',
    autoInstalling: 'Installation in {{seconds}} s',
  },
  action: {
    check: 'Auf Updates prüfen',
    checking: 'Prüfe...',
    download: 'Update herunterladen',
    install: 'Jetzt installieren',
    cancelAutoInstall: 'Abbrechen',
    retry: 'Erneut versuchen',
    openLog: 'Log öffnen',
    downloading: 'Wird heruntergeladen...',
  },
  log: 'Log: {{path}}',
  whatsNew: 'Neu:',
  errorDetails: 'Fehlerdetails:',
  help: 'Wenn „Automatisch aktualisieren“ aktiviert ist, werden Updates von selbst heruntergeladen und installiert.',
}
