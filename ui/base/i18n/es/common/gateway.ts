import type { English, Translated } from '../../translated'

/** The gateway's notices and the device-pairing banner. */
export const gateway: Translated<English['gateway']> = {
  interrupted: {
    stopped:
      'La respuesta se detuvo: el Gateway se desconectó o se detuvo. Continúa en cuanto vuelva a funcionar.',
    stoppedByUser: 'La respuesta se detuvo: detuviste el Gateway.',
    failed: 'La respuesta se interrumpió: el Gateway falló{{reason}}. Inténtalo más tarde.',
    connectionFailed:
      'La respuesta se interrumpió: falló la conexión con el Gateway{{reason}}. Inténtalo más tarde.',
    restartFailed: 'La respuesta se interrumpió: no se pudo reiniciar el Gateway{{reason}}.',
    stopFailed: 'La respuesta se interrumpió: no se pudo detener el Gateway{{reason}}.',
    reason: ' ({{reason}})',
  },
  notRunning: 'El Gateway no está activo',
  devicePairing: {
    repairLocalDevice: 'Vuelve a aprobar este equipo para seguir autorizando herramientas.',
    repairPairedDevice: 'Este dispositivo ya estuvo emparejado. Apruébalo de nuevo para continuar.',
    waitingApproval: 'Un dispositivo espera tu aprobación para emparejarse...',
    defaultScopes: 'ámbitos predeterminados',
    title: 'Aprobación de emparejamiento de dispositivo requerida',
    pendingCount: ' ({{count}} pendiente)',
    pendingCount_other: ' ({{count}} pendientes)',
    deviceInfo: 'Dispositivo: {{device}} · Ámbitos solicitados: {{scopes}}',
    approved: 'Emparejamiento aprobado',
    approveFailed: 'Error al aprobar: {{error}}',
    rejected: 'Emparejamiento rechazado',
    rejectFailed: 'Error al rechazar: {{error}}',
    reject: 'Rechazar',
    rejecting: 'Rechazando...',
    approve: 'Aprobar',
    approving: 'Aprobando...',
  },
  warning: 'El Gateway no está activo.',
  starting: 'El Gateway se está iniciando...',
  notRunningDesc: 'Inicia el Gateway para usar esta página.',
}
