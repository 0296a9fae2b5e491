import type { English, Translated } from '../../translated'

/** Updates of the application. */
export const updates: Translated<English['updates']> = {
  title: 'Actualizaciones',
  currentVersion: 'Versión actual',
  autoCheck: 'Buscar actualizaciones automáticamente',
  autoCheckDesc: 'Busca actualizaciones al abrir la aplicación',
  autoDownload: 'Actualizar automáticamente',
  autoDownloadDesc: 'Descarga e instala las actualizaciones automáticamente',
  status: {
    checking: 'Verificando actualizaciones...',
    available: 'Nueva versión {{version}} disponible',
    downloaded: 'Versión {{version}} descargada',
    latest: 'Actualizado',
    failed: 'Error al buscar actualizaciones',
    installFailed: 'Error al abrir el instalador. Inténtalo de nuevo.',
    downloading: 'Descargando la versión {{version}}',
    autoInstalling: 'Se instalará en {{seconds}}s',
  },
  action: {
    check: 'Verificar actualizaciones',
    checking: 'Verificando...',
    download: 'Descargar actualización',
    install: 'Instalar ahora',
    cancelAutoInstall: 'Cancelar',
    retry: 'Reintentar',
    openLog: 'Abrir registro',
    downloading: 'Descargando...',
  },
  log: 'Registro: {{path}}',
  whatsNew: 'Novedades:',
  errorDetails: 'Detalles del error:',
  help: 'Con la actualización automática, las versiones nuevas se descargan e instalan solas.',
}
