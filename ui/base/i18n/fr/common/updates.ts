import type { English, Translated } from '../../translated'

/** Updates of the application. */
export const updates: Translated<English['updates']> = {
  title: 'Mises à jour',
  currentVersion: 'Version actuelle',
  autoCheck: 'Vérification automatique des mises à jour',
  autoCheckDesc: 'Vérifier les mises à jour au démarrage',
  autoDownload: 'Mise à jour automatique',
  autoDownloadDesc: 'Télécharger et installer automatiquement les mises à jour',
  status: {
    checking: 'Vérification des mises à jour...',
    available: 'Nouvelle version {{version}} disponible',
    downloaded: '{{version}} téléchargée',
    latest: 'À jour',
    failed: 'Vérification échouée',
    installFailed: 'Impossible de démarrer le programme d’installation. Réessayez.',
    downloading: 'Téléchargement de {{version}}',
    autoInstalling: 'Installation dans {{seconds}}s',
  },
  action: {
    check: 'Vérifier les mises à jour',
    checking: 'Vérification...',
    download: 'Télécharger la mise à jour',
    install: 'Installer maintenant',
    cancelAutoInstall: 'Annuler',
    retry: 'Réessayer',
    openLog: 'Ouvrir le journal',
    downloading: 'Téléchargement...',
  },
  log: 'Journal : {{path}}',
  whatsNew: 'Nouveautés :',
  errorDetails: "Détails de l'erreur :",
  help: 'Si la mise à jour automatique est activée, les nouvelles versions sont téléchargées et installées automatiquement.',
}
